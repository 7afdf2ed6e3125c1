import { computed, inject, provide, reactive, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { bus } from '@/common/events'
import { create } from '@/common/server/create'
import { abortRequest } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { onPageHide, usePage } from '@/runtime/page'
import type { Query } from '@/urls/useQuery'
import type { ImMessage } from '../api'
import { MESSAGE_CONTEXT } from '../messages/context'
import { useViewing } from '../messages/useViewing'
import { confirmArrival, onStored, resume } from '../outbox/outbox'
import { isShown } from './listing'
import { trackReceived } from './tracking'
import { isFromOthers } from './unseen'
import { useChatTimeTracking } from './useChatTimeTracking'
import { useCounters } from './useCounters'
import { useCurrentInquiry } from './useCurrentInquiry'
import { useMessageWindow } from './useMessageWindow'
import { useReadState } from './useReadState'
import { LIVE, useRoom } from './useRoom'
import { useSelection } from './useSelection'
import { useSending } from './useSending'
import { useSuggestions } from './useSuggestions'

function createChat(query: Query<'pages/inquiry/index'>) {
  const room = useRoom(query)
  const page = usePage()
  const screen = useScreen()
  const messages = useMessageWindow(
    () => room.record?.id,
    () => page.visible,
    {
      onFetch: () => reading.beginFetch(),
      onFetched: () => reading.endFetch(),
      onRemoved: (ids) => reading.drop(ids),
    },
  )
  const order = useCurrentInquiry(room, !!query.hideFooter && query.hideFooter !== 'false')
  const counters = useCounters(room)
  const suggestions = useSuggestions(room, messages, () => closedBecause.value, viewNewMessage)
  const sending = useSending(room, order, messages, viewNewMessage)

  /** Whether the list is at its end. It then stays there when messages come. */
  const isBottom = ref(!query.lastId)
  /** Whether somebody has written a message that is below the screen. */
  const viewNewMessageShow = ref(false)
  const reading = useReadState(room, messages, () => isBottom.value)
  /** The text that says why nothing can be written; undefined as long as something can. */
  const closedBecause = computed(() => {
    if (room.isChatRecord) return '聊天记录仅供查看'
    if (order.hideFooter) return '问诊已结束，不能再发送消息'
    if (room.declinedTemporary) return '未开启临时会话，不能发送消息'
    return room.isDied ? '患者已去世，不能发送消息' : undefined
  })
  const pressed = shallowRef<{ message: ImMessage; box: HTMLElement }>()

  async function open(id?: string) {
    const isOpen = await messages.open(id)
    if (!isOpen || messages.opening?.id) return
    const newest = messages.rows.at(-1)
    if (newest) order.followNewest(newest)
    if (id) screen.tellFailed('该消息已撤回或删除')
  }

  const hasFailed = () => !!room.record && !messages.opening && !messages.loading

  async function viewNewMessage() {
    // If the list could not be loaded, it is loaded now. Otherwise the doctor would not see the sent message arrive,
    // and would send it again.
    if (messages.hasNewer || hasFailed()) await open()
    else isBottom.value = true
  }

  function takeBack(id: string) {
    messages.remove([id])
    if (pressed.value?.message.id === id) pressed.value = undefined
  }

  /**
   * The ids of the messages that `hear` has handled. The reply to a send, the socket and a catch-up may all bring the
   * same message.
   */
  const heard = new Set<string>()

  /**
   * Handles what a new message changes besides its own row, such as the inquiry or the read marks. That is also needed
   * while the doctor reads older messages.
   */
  function hear(message: ImMessage) {
    const { id, msgType, content, withdrawMessageId } = message
    if (!room.record || heard.has(id)) return
    if (id) heard.add(id)
    trackReceived(message, room.record)
    confirmArrival(message)
    void order.hear(message)
    counters.hear(message)
    if (withdrawMessageId) takeBack(withdrawMessageId)
    if (msgType === 'PatientRead') messages.patch(content, { patientReadStatus: 'Read' })
    suggestions.hear(message)
    if (!isShown(message) || msgType === 'PatientRead') return
    order.followNewest(message)
    // The notice of a withdrawal is not unread here, but the server may add it to its unread count.
    if (msgType === 'Withdraw') return reading.hear(message)
    if (isFromOthers(message)) {
      viewNewMessageShow.value ||= !isBottom.value
      reading.hear(message)
    } else if (!messages.hasNewer) isBottom.value = true
  }

  function receive(message: ImMessage, via: 'socket' | 'reply') {
    if (!room.record || message.imChatRoomId !== room.record.id) return
    messages.receive(message, via)
    hear(message)
  }

  watch(
    () => room.record?.id,
    () => open(query.lastId),
  )
  watch(isBottom, (atEnd) => atEnd && (viewNewMessageShow.value = false))
  bus('MESSAGE_RECEIVED').on((message) => receive(message, 'socket'))
  useAutoRefresh(() => (hasFailed() ? open(query.lastId) : messages.catchUp()), LIVE)
  // The server may mark all messages as read when it gets these requests. On a slow network that may be after the phone
  // was put away, and would include newer messages. So both are cancelled.
  onPageHide(() => {
    if (page.place !== 'top') return
    for (const url of ['/im-message/list', '/im-message/mark-read']) abortRequest({ url })
  })
  messages.onMissed(hear)
  onStored((message) => receive(message, 'reply'))
  watch(
    () => messages.opening,
    () => messages.rows.forEach(confirmArrival),
  )
  resume()

  return reactive({
    room,
    messages,
    order,
    counters,
    visit: useChatTimeTracking(room),
    viewing: useViewing(
      () => messages.rows,
      ({ id }) => reading.see([id]),
    ),
    reading,
    selection: useSelection(room, () => messages.rows),
    suggestions,
    isBottom,
    viewNewMessageShow,
    closedBecause,
    ...sending,
    /** Whether the voice button hides the text box with its quote. Whatever puts something there shows the box again. */
    isVoice: false,
    /** The message under a long press, with its content box. Scrolling drops it. */
    pressed,
    /** Reloads the list at a message, or at the newest. */
    open,
    /** Returns to the newest message. */
    viewNewMessage,
    withdraw: useSubmit(async (messageId: string) => {
      const reply = await write('/im-message/withdraw', { messageId }, { showLoading: true })
      if (reply.success) takeBack(messageId)
    }),
  })
}

export type Chat = ReturnType<typeof createChat>

const CHAT: InjectionKey<Chat> = Symbol('chat')

/** Opens the chat of a page, for the page's components and for the cards of its messages. */
export function provideChat(query: Query<'pages/inquiry/index'>) {
  const chat = createChat(query)
  const { room, order, viewing, selection, suggestions } = chat
  const screen = useScreen()
  provide(CHAT, chat)
  provide(MESSAGE_CONTEXT, {
    viewing,
    isWithdrawn: chat.messages.isWithdrawn,
    selection,
    suggestions,
    get isAmongDoctors() {
      return !room.patientChat
    },
    get source() {
      return room.source
    },
    get isFollowupVip() {
      return room.record?.patient?.isFollowupVip
    },
    get order() {
      return room.isDied ? undefined : order.trade
    },
    press(message: ImMessage, box: HTMLElement) {
      if (!selection.active) chat.pressed = { message, box }
    },
    giveMessage: useSubmit(async () => {
      const gift = { count: 1, patientId: room.patientId ?? '', teamId: room.teamId }
      const what = `赠予${room.record?.patientName ?? '患者'}的消息`
      const reply = await create('/patientFreeUsage/addedCount', gift, { what })
      if (reply.success) screen.tellDone('赠予成功')
    }),
  })
  return chat
}

/** The chat of this component's page. Two chats can be open at once, and each page has its own. */
export function useChat() {
  const chat = inject(CHAT)
  if (!chat) throw new Error('A part of the chat is drawn outside its page')
  return chat
}
