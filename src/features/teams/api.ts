import type { UnsentNotice } from '@/common/edits/storedForms'
import type { SideNote } from '@/common/edits/versions'
import type { Call, Create, Write } from '@/common/server/endpoints'
import type { ReceptionDay, ReceptionRule, Team, TeamRole, TeamUser } from '@/common/team'
import type { FoundDoctor } from '@/features/doctors/api'
import type { Supervisor, SupervisorChange, SupervisorSetting } from './supervisors'

/**
 * A team member: the membership and the doctor's data in one row. `id` is the membership's, so a doctor who was only
 * just picked has none.
 */
export interface TeamMember
  extends
    Supervisor,
    Partial<Pick<TeamUser, 'id' | 'role' | 'permissions' | 'title' | 'assistantDoctorType'>> {
  headPic?: string
  isRecorded?: boolean
  isCurrentUser?: boolean
  isPlatformUser?: boolean
  /** Whether the doctor has signed the online reception agreement. */
  esignStatus?: boolean
  /** In fen. */
  receptionAmount?: number
}

/**
 * The team's only assistant. `FullTeam` identifies the assistant by `assistantDoctorUserId`, a membership by `userId`.
 */
export interface Assistant extends Partial<Omit<TeamUser, 'userId' | 'physicianModel'>> {
  userId?: string | null
  assistantDoctorUserId?: string | null
  permissionsDesc?: string[] | null
  physicianModel?: object
}

export interface SupervisorUpdate extends SupervisorChange {
  /** Whether the change also applies to patients who are already in the team. */
  isUpdatePrevious?: boolean
}

/** A whole team, as the wizards load, store and save it. Fields that no step shows are saved unchanged. */
export interface FullTeam
  extends
    Partial<Omit<Team, 'id' | 'adminUser' | 'followupServicePrice' | 'replyTime'>>,
    Partial<SupervisorUpdate> {
  teamId: string
  /** The price of the care group's package, in yuan a month; a text once it has been typed. */
  followupServicePrice?: number | string
  /** The hours within which the care group promises to reply; a text once that has been typed. */
  replyTime?: number | string
  adminUser?: Supervisor & { id?: string }
  assistantDoctor?: Assistant
  teamUserList?: TeamMember[]
  /** The signed-in doctor's own amount in an MDT clinic, in fen. */
  receptionAmount?: number
  /**
   * The signed-in doctor's own amount in yuan. Present only once it has been typed, and a text if that is no number.
   */
  receptionAmountYuan?: number | string
}

export interface FullTeamBody extends FullTeam {
  teamUserList: { userId: string; id: string; permissions: string[]; title: string; name?: string }[]
  assistantDoctor: Assistant
}

/** Whether an MDT clinic could take bookings, at what price in fen, and what is missing. */
export interface MdtVerdict {
  servicePrice?: number
  serviceStatus?: boolean
  warnMessage?: string[]
}

export type TeamModel = Partial<
  Pick<
    Team,
    'id' | 'teamType' | 'teamName' | 'specialty' | 'intro' | 'receiptInquiry' | 'isDefault' | 'serviceProduct'
  >
> & { receiptInquiryAmountYuan?: number | string }

export interface ReceptionCheck {
  teamId: string
  savedReceptionTimeSetting: ReceptionRule[]
  operationReceptionTimeSetting: ReceptionRule
  operationType: 'Add' | 'Update' | 'Delete'
}

/** Price limits, in yuan. */
export interface InquiryAmountSetting {
  serviceAmount?: number
  limitAmount?: number
  followPlatformServiceFee?: number
  followServiceAmount?: number
  followLimitAmount?: number
  mdtLimitAmount?: number
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/add': Create<{ model: TeamModel }, { data?: Team }>
    '/team/update': Write<{ model: TeamModel }, { data?: Team }>
    '/team/delete': Write<{ id: string }>
    /** Code -2: the doctor may not receive inquiries. */
    '/team/checkIsRecord': Call<{ model: TeamModel }>
    '/team/getTeamFull': Call<{ teamId: string }, { data?: FullTeam }>
    '/team/updateTeamFull': Write<FullTeamBody>
    '/team/preCheckMdtService': Call<
      { teamId: string; userIds: string[]; selfReceptionAmount?: number },
      { data?: MdtVerdict }
    >
    '/team/checkReceptionTimeEffective': Call<ReceptionCheck>
    /** Adds either the assistant or the doctors of `teamUserModelList`. */
    '/team/user/add': Write<{
      model: Assistant & { teamUserModelList?: { userId: string; name?: string; role: TeamRole[] }[] }
    }>
    '/team/user/update': Write<{ model: Assistant }>
    '/team/user/permissions/update': Write<{ id: string; permissions: string[] }>
    '/team/supervisorSetting/get': Call<
      { teamId: string },
      { data?: SupervisorSetting & { patientTotalCount?: number } }
    >
    '/team/supervisorSetting/update': Write<SupervisorUpdate & { teamId: string }>
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    inquiryAmountSetting: InquiryAmountSetting
  }
}

export interface TeamDraft {
  team: FullTeam
  /** The team as the server had it when the edits began. */
  before?: FullTeam
  /** The side notes: texts that the wizard shows next to the form, to copy from. */
  beside?: SideNote[]
  /** When the draft was last edited. */
  since?: string
  /** Set when the doctor taps save, and removed once the server has the team. */
  submitted?: UnsentNotice
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The teams being edited in a wizard, by their ids. Only the wizard writes them. */
    'create-team': Record<string, TeamDraft>
    selectDoctorInfo: FoundDoctor[]
    teamPermission: string[]
    assistantDoctorType: NonNullable<TeamUser['assistantDoctorType']>
    assistantTitleType: NonNullable<TeamUser['assistantTitleType']>
    receptionTimeGroupList: ReceptionDay[]
  }
}

declare module '@/common/events' {
  interface Events {
    /** Sent by the assistant page to the wizard of the team `teamId`. The supervisor page sends `supervisorSetting`. */
    teamUserUpdate: { teamId: string; assistant: Assistant }
    supervisorSetting: { teamId: string; update: SupervisorUpdate }
    checkTeamPageTab: { checked: boolean }
  }
}
