import type { Call, PagedCall } from './server/endpoints'
import type { Physician } from './user'

/** The kinds of team: care group, personal clinic, MDT clinic, doctors-only room, data-management team. */
export type TeamType = 'PatientManager' | 'Personal' | 'Consultation' | 'CaseStudy' | 'DataManage'
export type TeamRole = 'Admin' | 'Doctor' | 'AssistantDoctor'
export type AssistantDoctorType = 'Platform' | 'Team'
export type AssistantTitleType = 'Assistant' | 'Expert' | 'MySelf'

/** A member of a team. A platform assistant has no `userId`. */
export interface TeamUser {
  id: string
  teamId?: string
  userId?: string
  role?: TeamRole[]
  roleDesc?: string
  permissions?: string[] | null
  title?: string
  isSupervisor?: boolean
  assistantDoctorType?: AssistantDoctorType
  assistantDoctorTypeDesc?: string
  assistantTitleType?: AssistantTitleType
  /** For an assistant: the title, and the doctor in whose name the assistant talks. */
  extData?: { handleUserId?: string; handleUserName?: string; assistantTitleType?: AssistantTitleType }
  physicianModel?: Physician & { headImgCircle?: string; esignStatus?: boolean; receptionAmountYuan?: number }
  user?: { headPic?: string }
}

export interface WelcomeConfig {
  message?: string
  pictureUrls?: string[]
}

/** How much of a care group's package is free at first: some days, or some messages. */
export interface LimitFreeSetting {
  limitFreeType?: 'Time' | 'Count' | null
  limitFreeDays?: number | null
  limitFreeCount?: number | null
}

/** When an MDT clinic receives patients: at one moment, or every week. */
export interface ReceptionRule {
  receptionTimeType: 'StartTime' | 'RepeatTimePeriod'
  /** The first day, as "YYYY-MM-DD", which the server wants followed by " 00:00:00". */
  startDate?: string
  endDate?: string | null
  /** The time of day, as "HH:mm". */
  startTime?: string
  endTime?: string
  receptionTimeRepeatType?: 'ByWeek'
  /** The weekdays on which the clinic receives, in the order in which they were chosen. 1 is Monday. */
  repeatConfig?: number[]
  skipHolidays?: boolean
  meetingTime?: string
  weekText?: string
  /** The name of this rule in the server's message about a new rule that conflicts with it. */
  code?: string
}

/** A day on which an MDT clinic receives patients, as the server works it out from the rules. */
export interface ReceptionDay {
  date: string
  dayOfWeek?: string
  info?: string[]
}

/** The service that an MDT clinic offers. */
export interface ServiceProduct {
  /** Whether the clinic takes online inquiries. */
  serviceStatus?: boolean
  /** The price of a consultation in fen: the sum of the members' amounts. */
  servicePrice?: number
  receptionTimeSetting?: ReceptionRule[]
  receptionTimeGroupList?: ReceptionDay[]
  /** How long a consultation takes, in minutes. */
  singleReceptionDuration?: number | string
  /** The clinic's receptions with their dates. `inUse` says whether one is booked. */
  serviceProductReceptionList?: {
    serviceProductStartTime: string
    serviceProductEndTime?: string
    inUse?: boolean
  }[]
}

export interface Team {
  id: string
  teamName: string
  teamType?: TeamType
  teamTypeDesc?: string
  /** Whether this is the signed-in user's default team. */
  isDefault?: boolean
  specialty?: string
  intro?: string
  canDelete?: boolean
  welcomeConfigObj?: WelcomeConfig
  /** The modules of the patient overview that the team shows. */
  generalTypes?: string[]

  chargeType?: 'Free' | 'Charge'
  /** The price of the follow-up package, in yuan a month. */
  followupServicePrice?: number
  isLimitFree?: boolean
  limitFreeSettingObj?: LimitFreeSetting
  /** The longest reply time promised to patients, in hours. */
  replyTime?: number
  remindTypeObj?: string[]
  /** Whether a personal clinic takes online inquiries. */
  receiptInquiry?: boolean
  receiptInquiryAmountYuan?: number
  serviceProduct?: ServiceProduct
  totalPhysicianAmount?: number
  totalPhysicianAmountYuan?: number

  adminUserId?: string
  adminUserName?: string
  adminUser?: { id: string; name?: string; headPic?: string }
  /** The lead doctor; but `role` is the signed-in user's role in the team. */
  physician?: Omit<Physician, 'role'> & { role?: string }
  assistantDoctorType?: AssistantDoctorType
  assistantDoctorTypeDesc?: string
  assistantDoctorUserId?: string
  assistantDoctorUserName?: string
  teamUserCount?: number
  teamPatientCount?: number

  /** The signed-in user as a member of the team; the next two fields repeat the roles and permissions. */
  teamUser?: TeamUser
  teamRole?: TeamRole[]
  teamPermissionEnumList?: string[]
}

export interface TeamQuery {
  teamFromType?: 'all' | 'create' | 'join'
  teamType?: TeamType
  teamTypes?: TeamType[]
  chargeType?: Team['chargeType']
  excludeTeamId?: string
  /** The id of a doctor: only teams of which this doctor is a member too are listed. */
  bindPhysicianUserId?: string
  scene?: string
  sceneList?: string[]
  showAll?: boolean
  filterEnable?: boolean
  sort?: 'isDefault'
}

/** How many things wait for the doctor, in one team or in all of them. */
export interface TeamStats {
  patientCount?: number
  patientApplyCount?: number
  transferApply?: number
  warningCount?: number
  scaleCount?: number
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/get': Call<{ id: string }, { data?: Team }>
    /** Lists teams. With `teamPermissionList` only those in which the user holds these permissions. */
    '/team/list': PagedCall<TeamQuery, Team, object, { teamPermissionList?: string[] | null }>
    /** Counts what waits for the doctor in a team. An empty `teamId` stands for all the doctor's teams. */
    '/team/stats': Call<{ teamId: string }, TeamStats>
    '/team/user/list': PagedCall<{ teamId?: string }, TeamUser>
    '/team/user/get': Call<{ id: string }, { data?: TeamUser }>
    /** Reads the user's own membership of a team. Without `data` there is none. */
    '/team/user/current-get': Call<{ teamId: string }, { data?: TeamUser }>
  }
}
