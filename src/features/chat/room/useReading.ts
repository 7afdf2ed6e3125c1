import { useTimeoutFn } from '@vueuse/core'
import { computed, onUnmounted, watch } from 'vue'
import { eventBus } from '@/common/events'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { showRoom } from '@/common/webSocket'
import { useBusEvent } from '@/composables/useEvent'
import { topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { usePatientsStore } from '@/store/patients'
import { QUIET, type Room } from './useRoom'

declare module '@/common/events' {
  interface BusEvents {
    /** The doctor has read a room to its end, and leaves it. */
    ROOM_READ: string
  }
}

/** Whoever goes back twice, out of a photo and then the chat, has read nothing. */
const READING_MS = 1000

/**
 * What counts as read. A chat that opens reads all that is there, once it has come; after that only what comes while the end
 * of the list is on screen. The rest stays unread until the doctor is back at the end.
 */
export function useReading(room: Room, hasOpened: () => boolean, isAtEnd: () => boolean) {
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
  function pause() {
    stop()
    if (room.record && hasOpened() && !unseen) eventBus.emit('ROOM_READ', room.record.id)
  }
  watch(isWatched, (watched) => (watched ? start() : pause()))
  // A closed page stays as visible as it was.
  onUnmounted(() => isWatched.value && pause())
  // The same chat may lie below.
  useBusEvent('ROOM_READ', (id) => id === room.record?.id && (unseen = 0))

  /** Whatever is fetched, the server takes the whole room as read. */
  function keepUnread() {
    if (!room.record) return
    const { id, unreadMsgId } = room.record
    // Nobody says how many were unread before.
    const unreadMsgCount = hasOpened() ? unseen : Number(!!unreadMsgId)
    if (!unreadMsgCount) return
    const model = { id, unreadMsgCount }
    tell(() => request('/im/chat-room/updateUnread', { model }, QUIET))
  }
  // What was fetched right before may come too late for a chat that has closed.
  onUnmounted(keepUnread)

  return {
    hear: () => (isWatched.value && page.place !== 'gone') || (unseen += 1),
    keepUnread,
  }
}
