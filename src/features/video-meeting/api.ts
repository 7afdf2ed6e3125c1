import type { Call, Write } from '@/common/server/endpoints'
import type { DiscussMeetingUser } from '@/features/meetings/api'

export interface MemberRow extends Partial<DiscussMeetingUser> {
  /** The member's id in the channel. */
  uid: number
  userTypeDesc?: string
}

/** The entry ticket. */
export interface MeetingToken extends Pick<
  MemberRow,
  'uid' | 'userName' | 'headPic' | 'source' | 'userType'
> {
  appId: string
  token: string
  /** The channel's name. */
  meetingCode: string
  /** The user is in the meeting already, on the device that `result` names. */
  online?: boolean
  result?: { platformStr?: string }
  meetingTopic?: string
  meetingSource?: string
  /** `virtualNum` is added to the count on the members button. */
  extConfig?: { virtualNum?: number }
}

export interface MeetingCommand {
  command: string
  /** The sending time in Unix seconds. */
  commandId: number
  meetingId: string
  userIdList: string[]
  fromPlatform: 'APP'
}

export type LeaveType = 'Leave' | 'Finish'

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/discuss-meeting/getToken': Call<{ id: string; password: string }, { data?: MeetingToken }>
    /** Everybody invited. Who is present, only the engine knows. */
    '/discuss-meeting/member': Call<{ id: string }, { list?: MemberRow[] }>
    '/discuss-meeting/leave': Write<{ meetingCode: string; type: LeaveType }>
    '/discuss-meeting/command': Write<MeetingCommand>
  }
}
