import { logger } from '@/platform/logger'
import type { ImChatRoom, ImMessage } from '../api'
import { EVENT_LABELS } from '../cards/parts/wording'

/** Reports live messages to analytics, if their kind is tracked. */
export function trackReceived({ msgType, createTime, msgExtData }: ImMessage, room: ImChatRoom) {
  const { id, teamId, teamName, teamType, patientId, webSocketUrl, physician } = room
  const desc = msgType && EVENT_LABELS[msgType]
  if (desc) {
    logger.track('ReceivedMessage', {
      desc,
      id,
      teamId,
      teamName,
      teamType,
      patientId,
      webSocketUrl,
      physicianName: physician?.name,
      physicianUserId: physician?.userId,
    })
  }
  if (msgType === 'AutoReply') {
    logger.track('system_send_semiautomatic_orvena', {
      group_id: teamId,
      system_send_time: createTime,
      system_send_orvena_id: msgExtData?.tepmlateId,
    })
  }
}
