import type { MeetingNotice } from '@/common/server/webSocket'
import type { MeetingToken } from './api'

const PLATFORM_NAMES: Record<string, string> = {
  1: 'android',
  2: 'ios',
  5: 'windows',
  6: 'linux',
  7: 'web',
  8: 'macOS',
  0: '其他平台',
}

export function isOnOtherDevice({ online, result }: MeetingToken, platform: string) {
  return !!online && !!result?.platformStr && result.platformStr.toLowerCase() !== platform
}

export const mayFinish = ({ userType, meetingSource }: MeetingToken) =>
  userType === 'Assistant' || (userType === 'Initiator' && meetingSource !== 'MP')

/** This device and its user in a video meeting. */
export interface MeetingDevice {
  ticket: MeetingToken
  userId?: string
  platform: string
  /** The id of the last command that this page sent. */
  commandId?: number
}

/**
 * The command in a meeting's notice, such as to switch off the camera; undefined if this device does not have to follow
 * it.
 */
export function commandFor(notice: MeetingNotice, { ticket, userId, platform, commandId }: MeetingDevice) {
  if (notice.channelName !== ticket.meetingCode) return undefined
  const fromUser = Number(notice.senderUid) === ticket.uid
  const addressed = !!notice.userIds?.some((id) => String(id) === String(userId))
  const applies = {
    FinishMeeting: !fromUser,
    MemberChange: !fromUser,
    DisableAudio: addressed,
    DisableCamera: addressed,
    MemberLeave: fromUser && PLATFORM_NAMES[notice.clientPlatform ?? 0] !== platform,
    MoveOut: fromUser && Number(notice.commandId) !== commandId,
  }
  const command = notice.meetingCommand as keyof typeof applies
  return applies[command] === true ? command : undefined
}
