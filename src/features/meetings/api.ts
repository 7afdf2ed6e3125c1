import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

export type MeetingState = 'NotStarted' | 'InProgress' | 'Finished' | 'Canceled'
/** A member's answer to the invitation. `Remove`: taken out of the meeting. */
export type MemberStatus = 'Init' | 'Agree' | 'Refuse' | 'Remove'
export type MemberRole = 'Initiator' | 'Attendee' | 'Assistant'
/** The client that saved the meeting last. */
export type MeetingSource = 'APP' | 'PC' | 'MP'

/** A doctor as the search finds them and as a meeting lists them. Doctors are compared by `userId`. */
export interface DiscussMeetingUser {
  userId: string
  id?: string
  userName?: string
  positionName?: string
  careSiteName?: string
  departmentName?: string
  headPic?: string
  /** The doctor's picture, in some search results that have no `headPic`. */
  headImg?: string
  userType?: MemberRole
  source?: string
  status?: MemberStatus
  /** Whether the meeting's editor offers to remove this attendee. */
  isDelete?: boolean
}

/** What the server keeps of a reminder. */
export interface StoredReminder {
  /** When the reminder is sent: a value of `remindDateList`, or "Customize" for the time in `specificTime`. */
  timeType?: string
  /** The reminder's own time, as "YYYY-MM-DD HH:mm". */
  specificTime?: string
  /** How the reminder is sent: "Message" (SMS), "System" or "All". */
  noticeType?: string
}

export interface MeetingReminder extends StoredReminder {
  timeTypeDesc: string
  noticeTypeDesc: string
  isSystem: boolean
  isMessage: boolean
}

/** A meeting as it is loaded for editing. An update sends back every field that was loaded. */
export interface DiscussMeeting {
  id?: string
  meetingTopic?: string
  /**
   * When the meeting starts. Loaded as "YYYY-MM-DD HH:mm:ss", but sent without the seconds. Start and end are on one
   * day.
   */
  startTime?: string
  endTime?: string
  meetingState?: MeetingState
  meetingSource?: MeetingSource
  passwordEnable?: boolean
  meetingPassword?: string
  remark?: string
  initiatorUsers?: DiscussMeetingUser[]
  attendeeUsers?: DiscussMeetingUser[]
  meetingNoticeList?: StoredReminder[]
}

/** A meeting as it is sent to the server to save it. */
export interface MeetingModel extends DiscussMeeting {
  /** JSON text of the `MeetingReminder`s. */
  meetingNotice: string
  helperEnable: boolean
}

export interface MeetingRow {
  id: string
  meetingTopic?: string
  meetingTimeStr?: string
  meetingState?: MeetingState
  meetingStateDesc?: string
  /** The signed-in doctor's role. */
  userType?: MemberRole
  initiatorsPic?: { userId: string; headPic?: string }[]
  memberCount?: number
}

export interface MeetingDetail extends Partial<MeetingRow> {
  meetingSource?: MeetingSource
  /** The creator's user id. */
  createBy?: string
  /** The signed-in doctor's answer to the meeting's invitation. */
  status?: MemberStatus
  meetingPassword?: string
  remark?: string
  initiatorList?: DiscussMeetingUser[]
  assistantList?: DiscussMeetingUser[]
  agreeList?: DiscussMeetingUser[]
  initList?: DiscussMeetingUser[]
  refuseList?: DiscussMeetingUser[]
  memberList?: DiscussMeetingUser[]
  /** The address of the meeting's poster. Empty while the server is still drawing the poster. */
  posterPic?: string
}

export type FileSource = 'System' | 'Participant'

/** A file of a meeting, with the doctor who owns it. */
export interface DiscussMeetingFile {
  id: string
  userId?: string
  headPic?: string
  source?: string
  userName?: string
  positionName?: string
  orgName?: string
  fileType?: string
  fileTitle?: string
  fileUrl?: string
  createTime?: string
  /** The size of the file in bytes. */
  size?: number
  /**
   * Whether a generated file is ready: "Doing" while the server works on it, "Fail" after a failure; any other status
   * means ready.
   */
  discussMeetingMedicalRecordModel?: { status?: string }
}

export type MeetingSort = 'startTime' | 'inviteTime'

/** The call that lists the doctor's meetings. Unlike every other list, it takes the sort direction in lower case. */
interface MeetingPage extends Omit<PagedCall<never, MeetingRow, { size: number }>, 'body'> {
  body: {
    page: number
    size: number
    /**
     * The filter of the meeting list. With `meetingId`, the reply is the page of the list that contains that meeting.
     */
    query: { args: string; meetingState: MeetingState | 'All'; meetingId?: string }
    sort: Partial<Record<MeetingSort, 'desc'>>
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** The number of case discussions that the doctor still has ahead. */
    '/discuss-meeting/meetingCount': Call<object, { data?: number }>
    '/discuss-meeting/page': MeetingPage
    '/discuss-meeting/get': Call<{ id: string }, { data?: DiscussMeeting }>
    '/discuss-meeting/detail': Call<{ id: string }, { data?: MeetingDetail }>
    /** Loads a meeting. Unlike other calls, it takes the `id` in the address and not in the body. */
    '/discuss-meeting/getDiscussMeetingById': Call<object, { data?: MeetingDetail }>
    '/discuss-meeting/add': Create<{ model: MeetingModel }>
    '/discuss-meeting/update': Write<{ model: MeetingModel }>
    '/discuss-meeting/operate': Write<{ id: string; type: 'Agree' | 'Refuse' }>
    '/discuss-meeting/cancel': Write<{ id: string }>
    '/physician/getFrontPhysicianUser': PagedCall<
      { searchType: 'name' | 'id'; args: string },
      DiscussMeetingUser
    >
    '/discussMeetingFile/list': PagedCall<
      { discussMeetingId: string; fileSource: FileSource },
      DiscussMeetingFile
    >
    '/discussMeetingFile/delete': Write<{ id: string }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The editor's lists, while one of its pickers is open. */
    sponsorList: DiscussMeetingUser[]
    attendeeList: DiscussMeetingUser[]
    meetingNoticeList: MeetingReminder[]
    /** The reminders, while the page is open on which one of them gets its time. */
    proTemMeetingNoticeList: MeetingReminder[]
  }
}
