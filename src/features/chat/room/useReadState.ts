import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { reportVisibleChat } from '@/common/server/webSocket'
import { currentDialog } from '@/runtime/dialog'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { usePage } from '@/runtime/page'
import type { ImMessage } from '../api'
import type { MessageWindow } from './useMessageWindow'
import { LIVE, type Room } from './useRoom'
import { unseenIn, type Unseen } from './unseen'

/**
 * How long the chat must be on the screen until its messages count as read. A doctor who only passes through it on the
 * way back has read nothing. Nor has anybody read a message that came just before a dialog covered it.
 */
const READING_MS = 1000

/**
 * What the doctor has read of a chat. A patient's message counts as read once it has been on the screen. The chat stays
 * unread from the first message that has not, however the doctor opened or left it.
 */
export function useReadState(room: Room, messages: MessageWindow, isAtEnd: () => boolean) {
  const page = usePage()
  const unseen = shallowRef<Unseen>()
  const isClear = computed(() => page.place === 'top' && page.visible && !page.popups && !currentDialog.value)
  const isReading = ref(isClear.value)
  /**
   * Whether the doctor is looking at the end of the list. New messages are then read at once, and the server need not
   * count them.
   */
  const isWatched = computed(() => isReading.value && !!messages.opening && isAtEnd())
  /** The number of times that messages were fetched. The server may mark the room as read with each fetch. */
  const fetches = ref(0)
  /** Whether the server is still to get the unread count, once the list has stopped moving. */
  let isDue = false
  /** The ids of the messages that came within the last second. */
  const justHeard = new Set<string>()

  /** When the newest message was written, if the list reaches it. */
  function newestAt() {
    const { rows, opening, hasNewer } = messages
    if (!opening || hasNewer) return undefined
    return rows.length ? rows.at(-1)?.createTimestamps : 0
  }

  watch(
    () => room.record?.id,
    (id, _, onCleanup) => {
      if (!id) return
      unseen.value = unseenIn(id, room.patientChat)
      onCleanup(unseen.value.enter())
    },
  )
  watch(
    () => room.record,
    (record) => unseen.value?.begin(record?.unreadMsgId, !!messages.opening && !messages.hasNewer),
  )

  const { start, stop } = useTimeoutFn(() => (isReading.value = true), READING_MS, { immediate: false })
  const leave = () => void unseen.value?.tell()
  // These watchers run synchronously: when a page closes, later ones don't run any more.
  const AT_ONCE = { flush: 'sync' } as const
  watch(
    isClear,
    (clear) => {
      if (clear) return start()
      stop()
      isReading.value = false
      unseen.value?.forget([...justHeard])
      leave()
    },
    AT_ONCE,
  )
  watch(
    () => (isWatched.value && room.record?.id) || '',
    (id, left) => {
      const hasSocket = reportVisibleChat(id)
      const at = newestAt()
      if (left && at !== undefined) unseen.value?.leave(at, hasSocket)
    },
    AT_ONCE,
  )
  // An unread count that did not reach the server is sent again.
  useAutoRefresh(() => unseen.value?.retry(() => isReading.value), LIVE)

  return reactive({
    isReading,
    fetches,
    /** The first message that is still to be seen. */
    first: computed(() => unseen.value?.first.value),
    /**
     * Counts a new message as unseen. The server gets the new unread count at once, or when the list has stopped
     * moving.
     */
    hear(message: ImMessage) {
      unseen.value?.hear(message)
      justHeard.add(message.id)
      setTimeout(() => justHeard.delete(message.id), READING_MS)
      if (isWatched.value) isDue = true
      else leave()
    },
    drop: (ids: readonly string[]) => unseen.value?.drop(ids),
    beginFetch: () => unseen.value?.beginFetch(),
    endFetch() {
      unseen.value?.endFetch()
      fetches.value++
      isDue = true
      if (!isReading.value) leave()
    },
    /** Marks messages as seen. Call it when the list has stopped moving. */
    see(ids: readonly string[]) {
      if (!unseen.value) return
      if (!messages.hasNewer) unseen.value.learn(messages.rows)
      unseen.value.see(ids)
      if (isDue || !unseen.value.count()) void unseen.value.tell(() => isReading.value)
      isDue = false
    },
    markRead: () => unseen.value?.markRead(),
  })
}
