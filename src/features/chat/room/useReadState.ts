import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { serverTime } from '@/common/dates'
import { reportVisibleChat } from '@/common/server/webSocket'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { currentDialog } from '@/runtime/dialog'
import { usePage } from '@/runtime/page'
import type { ImMessage } from '../api'
import { unseenIn, type Unseen } from './unseen'
import type { MessageWindow } from './useMessageWindow'
import { LIVE, type Room } from './useRoom'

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
  const openedAt = serverTime()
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
  /** The ids of the messages that came within the last second. */
  const justHeard = new Set<string>()

  watch(
    () => room.record?.id,
    (id) => {
      if (!id) return
      unseen.value = unseenIn(id, room.patientChat)
      unseen.value.enter(room.record?.unreadMsgId)
    },
  )

  const { start, stop } = useTimeoutFn(() => (isReading.value = true), READING_MS, { immediate: false })
  // These watchers run synchronously: when a page closes, later ones don't run any more.
  const AT_ONCE = { flush: 'sync' } as const
  watch(
    isClear,
    (clear) => {
      if (clear) return start()
      stop()
      isReading.value = false
      unseen.value?.forget([...justHeard])
      const { rows, opening, hasNewer } = messages
      const newestAt = rows.length ? rows.at(-1)?.createTimestamps : 0
      unseen.value?.leave(opening && !hasNewer ? newestAt : openedAt)
    },
    AT_ONCE,
  )
  watch(() => (isWatched.value && room.record?.id) || '', reportVisibleChat, AT_ONCE)
  // An unread count that did not reach the server is sent again.
  useAutoRefresh(() => messages.opening && unseen.value?.retry(() => isReading.value), LIVE)

  return reactive({
    isReading,
    fetches,
    /** The first message that is still to be seen. */
    first: computed(() => unseen.value?.first()),
    /** Counts a new message as unseen. */
    hear(message: ImMessage) {
      unseen.value?.hear(message)
      justHeard.add(message.id)
      setTimeout(() => justHeard.delete(message.id), READING_MS)
    },
    drop: (ids: readonly string[]) => unseen.value?.drop(ids),
    beginFetch: () => unseen.value?.beginFetch(),
    endFetch() {
      unseen.value?.endFetch()
      fetches.value++
      if (!isReading.value) unseen.value?.leave()
    },
    /** Marks messages as seen. Call it when the list has stopped moving. */
    see(ids: readonly string[]) {
      if (!messages.hasNewer) unseen.value?.learn(messages.rows)
      unseen.value?.see(ids, () => isReading.value)
    },
    markRead: () => unseen.value?.markRead(),
  })
}
