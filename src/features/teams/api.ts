import type { UnsentNotice } from '@/common/edits/storedForms'
import type { SideNote } from '@/common/edits/versions'
import type { Call, Create, Write } from '@/common/server/endpoints'
import type { ReceptionDay, ReceptionRule, Team, TeamRole, TeamUser } from '@/common/team'
import type { FoundDoctor } from '@/features/doctors/api'
import type { Supervisor, SupervisorChange, SupervisorSetting } from './supervisors'

/** A membership and the doctor's identity in one row. A doctor who was only just picked has no `id`. */
export interface TeamMember
  extends
    Supervisor,
    Partial<Pick<TeamUser, 'id' | 'role' | 'permissions' | 'title' | 'assistantDoctorType'>> {
  headPic?: string
  isRecorded?: boolean
  isCurrentUser?: boolean
  isPlatformUser?: boolean
  /** Has signed the online reception agreement. */
  esignStatus?: boolean
  /** In fen. */
  receptionAmount?: number
}

/** The team's one assistant. The full team names a member by `assistantDoctorUserId`, a membership by `userId`. */
export interface Assistant extends Partial<Omit<TeamUser, 'userId' | 'physicianModel'>> {
  userId?: string | null
  assistantDoctorUserId?: string | null
  permissionsDesc?: string[] | null
  physicianModel?: object
}

export interface SupervisorUpdate extends SupervisorChange {
  /** The change also holds for the patients who are already in the team. */
  isUpdatePrevious?: boolean
}

/** A whole team, as the wizards load, keep and save it. What no step shows travels untouched. */
export interface FullTeam
  extends
    Partial<Omit<Team, 'id' | 'adminUser' | 'followupServicePrice' | 'replyTime'>>,
    Partial<SupervisorUpdate> {
  teamId: string
  /** A number from the server, a text once it has been typed. */
  followupServicePrice?: number | string
  replyTime?: number | string
  adminUser?: Supervisor & { id?: string }
  assistantDoctor?: Assistant
  teamUserList?: TeamMember[]
  /** The signed-in doctor's own amount in an MDT clinic, in fen. */
  receptionAmount?: number
  /** The same, present once it has been typed; a text if that is no number. */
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
  /** As the server held it when the edits began. */
  before?: FullTeam
  /** The other texts that lie beside it. */
  beside?: SideNote[]
  /** When it was last edited. */
  since?: string
  /** From when the doctor has told it to go out until it has. */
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
    /** For the wizard of that team, as is the next. */
    teamUserUpdate: { teamId: string; assistant: Assistant }
    supervisorSetting: { teamId: string; update: SupervisorUpdate }
    checkTeamPageTab: { checked: boolean }
  }
}
