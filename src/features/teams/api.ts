import type { UnsentNotice } from '@/common/edits/storedForms'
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
  /** The price that the member asks in an MDT clinic, in fen. */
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
  /** Whether the new supervisors also apply to patients who are already in the team. */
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
  /** The price that the signed-in doctor asks in an MDT clinic, in fen. */
  receptionAmount?: number
  /**
   * The price that the signed-in doctor has typed in the wizard, in yuan; a text if it is no number. Missing until
   * something is typed.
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

/** The fields of a team that are sent to create, change or check it. */
export type TeamModel = Partial<
  Pick<
    Team,
    'id' | 'teamType' | 'teamName' | 'specialty' | 'intro' | 'receiptInquiry' | 'isDefault' | 'serviceProduct'
  >
> & { receiptInquiryAmountYuan?: number | string }

export interface ReceptionRuleCheckBody {
  teamId: string
  savedReceptionTimeSetting: ReceptionRule[]
  operationReceptionTimeSetting: ReceptionRule
  operationType: 'Add' | 'Update' | 'Delete'
}

/** The platform's limits for the prices that doctors set, and its fee, in yuan. */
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
    /** Checks whether the doctor may receive inquiries in this team. If not, the reply has the code -2. */
    '/team/checkIsRecord': Call<{ model: TeamModel }>
    '/team/getTeamFull': Call<{ teamId: string }, { data?: FullTeam }>
    '/team/updateTeamFull': Write<FullTeamBody>
    '/team/preCheckMdtService': Call<
      { teamId: string; userIds: string[]; selfReceptionAmount?: number },
      { data?: MdtVerdict }
    >
    '/team/checkReceptionTimeEffective': Call<ReceptionRuleCheckBody>
    /** Adds members to a team: either its assistant or the doctors of `teamUserModelList`. */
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
  /** When the draft was last edited. */
  since?: string
  /**
   * What the home lists if a save of the team never reaches the server. Set when the doctor taps save, and removed once
   * the server has the team.
   */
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
    /**
     * An event: the assistant page has chosen an assistant for the team `teamId` in the wizard. The supervisor page
     * sends `supervisorSetting` instead.
     */
    teamUserUpdate: { teamId: string; assistant: Assistant }
    supervisorSetting: { teamId: string; update: SupervisorUpdate }
    checkTeamPageTab: { checked: boolean }
  }
}
