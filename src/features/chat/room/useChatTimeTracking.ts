import { useTimeoutFn } from '@vueuse/core'
import { onUnmounted, watch } from 'vue'
import { getGuid } from '@/common/guid'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { logger } from '@/platform/logger'
import { onPageHide, onPageShow } from '@/runtime/page'
import type { Room } from './useRoom'

/** One stay of the doctor in a chat, as analytics gets it. Times are in ms, and empty text until they are known. */
interface Visit {
  guid: string
  is_send: boolean
  group_id: string
  patient_id?: string
  im_chat_room_id?: string
  user_id?: string
  time_enter: number
  time_leave: number | ''
  time_repeat: { time_pause: number; time_resume: number | ''; duration: number | '' }[]
  /** Whether the doctor has left the chat. False if the visit ended because the app was stopped. */
  time_send_status: boolean
  user_type: 'doc'
  source: 'app'
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The open visit, kept so that one cut short by a stop of the app is still reported. */
    imRoomRecord: Visit
  }
}

const IDLE_MS = 180_000

const openPause = (visit?: Visit) => visit?.time_repeat.find(({ time_resume }) => time_resume === '')

function endPause(visit: Visit, at?: number) {
  const pause = openPause(visit)
  if (!pause) return
  pause.time_resume = at ?? pause.time_pause
  pause.duration = pause.time_resume - pause.time_pause
}

function report(visit: Visit, leftAt?: number) {
  endPause(visit, leftAt)
  logger.track('im_chat_room_end_visit', {
    ...visit,
    is_send: true,
    time_leave: leftAt ?? '',
    time_send_status: !!leftAt,
  })
  storage.remove('imRoomRecord')
}

/**
 * Ends the visit that is still open. When one chat replaces another, the new page may show before the old one is told
 * that it is hidden.
 */
let leaveOpenVisit: (() => void) | undefined

/** Reports each stay in a room, with the pauses in which the doctor did nothing. */
export function useChatTimeTracking(room: Room) {
  let visit: Visit | undefined

  function keep() {
    if (!visit) return
    visit.im_chat_room_id = room.record?.id
    storage.set('imRoomRecord', visit)
  }

  const idle = useTimeoutFn(
    () => {
      if (!openPause(visit))
        visit?.time_repeat.push({ time_pause: Date.now(), time_resume: '', duration: '' })
      keep()
    },
    IDLE_MS,
    { immediate: false },
  )

  function enter() {
    leaveOpenVisit?.()
    const leftover = storage.get('imRoomRecord')
    if (leftover) report(leftover)
    visit = {
      guid: getGuid(),
      group_id: room.teamId,
      patient_id: room.patientId,
      user_id: getUserId(),
      time_enter: Date.now(),
      time_leave: '',
      time_repeat: [],
      is_send: false,
      time_send_status: false,
      user_type: 'doc',
      source: 'app',
    }
    leaveOpenVisit = leave
    keep()
    idle.start()
  }

  function leave() {
    if (!visit) return
    idle.stop()
    report(visit, Date.now())
    visit = leaveOpenVisit = undefined
  }

  onPageShow(enter)
  onPageHide(leave)
  onUnmounted(leave)
  watch(() => room.record?.id, keep)

  return {
    /** Records that the doctor is typing. This delays the next pause, but doesn't end the current one. */
    noteTyping: () => void (visit && idle.start()),
    /** Records that the doctor has tapped or scrolled, which ends a pause. */
    noteActivity() {
      if (!visit) return
      idle.start()
      if (!openPause(visit)) return
      endPause(visit, Date.now())
      keep()
    },
  }
}
