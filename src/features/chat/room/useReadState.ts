import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { reportVisibleChat } from '@/common/server/webSocket'
import { currentDialog } from '@/runtime/dialog'
import { useCatchUp } from '@/composables/useCatchUp'
import { usePage } from '@/runtime/page'
import type { ImMessage } from '../api'
import type { MessageWindow } from './useMessageWindow'
import { LIVE, type Room } from './useRoom'
import { unseenIn, type Unseen } from './unseen'

/**
 * Whoever comes back to an open chat and goes on at once, out of a photo and then the chat, has read nothing. Nor has anybody
 * read what came just before a question covered it.
 */
const READING_MS = 1000

/**
 * A patient's message is read once it has been on the screen. A chat stays unread from the first one that has not, however
 * the doctor came there or left.
 */
export function useReadState(room: Room, messages: MessageWindow, isAtEnd: () => boolean) {
  const page = usePage()
  const unseen = shallowRef<Unseen>()
  const isClear = computed(() => page.place === 'top' && page.visible && !page.popups && !currentDialog.value)
  const isReading = ref(isClear.value)
  /** What comes now is seen at once, and the server need not count it. */
  const isWatched = computed(() => isReading.value && !!messages.opening && isAtEnd())
  /** Goes up with each fetch, which the server may take for reading. */
  const fetches = ref(0)
  /** The server is told once the list has come to rest. */
  let isDue = false
  /** The ids of what has come just now. */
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
  // At once, since a page that closes hears nothing more.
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
  // What the server has refused is told again.
  useCatchUp(() => unseen.value?.retry(() => isReading.value), LIVE)

  return reactive({
    isReading,
    fetches,
    /** The first message that is still to be seen. */
    first: computed(() => unseen.value?.first.value),
    /** A message that was not there before. */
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
    /** These have been on the screen, where the list is at rest now. */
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
