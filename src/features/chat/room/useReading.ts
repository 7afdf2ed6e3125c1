import { useTimeoutFn } from '@vueuse/core'
import { computed, onUnmounted, watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { showRoom } from '@/common/webSocket'
import { topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { usePatientsStore } from '@/store/patients'
import { QUIET, type Room } from './useRoom'

/** Whoever goes back twice, out of a photo and then the chat, has read nothing. */
const READING_MS = 1000

/**
 * What counts as read. Opening a chat reads all that is there; after that only what comes while the end of the list is on
 * screen. The rest stays unread until the doctor is back at the end.
 */
export function useReading(room: Room, isAtEnd: () => boolean) {
  const page = usePage()
  const patients = usePatientsStore()
  const isWatched = computed(() => page.visible && isAtEnd() && !patients.imageShow)
  /** How many have come unseen. */
  let unseen = 0

  let told: Promise<unknown> = Promise.resolve()
  /** One after the other, since the last counts. */
  const tell = (send: () => Promise<unknown>) => void (told = told.then(send).catch(ignoreNetworkError))

  watch(() => (isWatched.value && room.record?.id) || '', showRoom)
  onUnmounted(() => topPage()?.route === page.route || showRoom(''))

  const { start, stop } = useTimeoutFn(
    () => {
      if (!unseen || !room.record) return
      const { id } = room.record
      unseen = 0
      tell(() => request('/im-message/mark-read', { imChatRoomId: id }, QUIET))
    },
    READING_MS,
    { immediate: false },
  )
  watch(isWatched, (watched) => (watched ? start() : stop()))

  /** Whatever is fetched, the server takes the whole room as read. */
  function keepUnread() {
    if (!unseen || !room.record) return
    const model = { id: room.record.id, unreadMsgCount: unseen }
    tell(() => request('/im/chat-room/updateUnread', { model }, QUIET))
  }
  // What was fetched right before may come too late for a chat that has closed.
  onUnmounted(keepUnread)

  return { hear: () => isWatched.value || (unseen += 1), keepUnread }
}
