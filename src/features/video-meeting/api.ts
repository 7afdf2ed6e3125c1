import type { Call, Write } from '@/common/server/endpoints'
import type { DiscussMeetingUser } from '@/features/meetings/api'

/** A member of a video meeting, as the server lists them. */
export interface MemberRow extends Partial<DiscussMeetingUser> {
  /** The member's id in the channel. */
  uid: number
  userTypeDesc?: string
}

/** What the server gives a doctor who may enter a video meeting: the keys to its video channel. */
export interface MeetingToken extends Pick<
  MemberRow,
  'uid' | 'userName' | 'headPic' | 'source' | 'userType'
> {
  appId: string
  token: string
  /** The channel's name. */
  meetingCode: string
  /** Whether the user is in the meeting already, on the device that `result` names. */
  online?: boolean
  result?: { platformStr?: string }
  meetingTopic?: string
  meetingSource?: string
  /** `virtualNum` is added to the count on the members button. */
  extConfig?: { virtualNum?: number }
}

export interface MeetingCommand {
  command: string
  /** The time at which the command was sent, in Unix seconds. It serves as the command's id. */
  commandId: number
  meetingId: string
  userIdList: string[]
  fromPlatform: 'APP'
}

/** How a doctor goes: leaves the meeting, or ends it for all. */
export type LeaveType = 'Leave' | 'Finish'

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/discuss-meeting/getToken': Call<{ id: string; password: string }, { data?: MeetingToken }>
    /** All members invited to a meeting. Who is present, only the video engine knows. */
    '/discuss-meeting/member': Call<{ id: string }, { list?: MemberRow[] }>
    '/discuss-meeting/leave': Write<{ meetingCode: string; type: LeaveType }>
    '/discuss-meeting/command': Write<MeetingCommand>
  }
}
