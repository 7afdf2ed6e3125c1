import { hasShapeOf, storeDraft } from '@/common/edits/drafts'
import type { PermissionGroup } from '@/common/server/metaData'
import { storage } from '@/common/storage'
import type { LimitFreeSetting, ReceptionRule } from '@/common/team'
import type { FoundDoctor } from '@/features/doctors/api'
import type { Assistant, FullTeam, FullTeamBody, TeamDraft, TeamMember } from '../api'
import { assistantTitles } from '../assistant'
import { ruleText, wireRule } from '../reception/rules'
import type { SupervisorSetting } from '../supervisors'
import { trialFault, withoutInvalidNumbers } from './checks'
import { NO_TRIAL } from './trialLists'

/** The fields of the team that a step of the wizard has changed. */
export type TeamChange = Partial<FullTeam>

/** The lists and objects that the steps expect in a draft. */
const SHAPE: Partial<FullTeam> = {
  limitFreeSettingObj: {},
  welcomeConfigObj: { pictureUrls: [] },
  remindTypeObj: [],
  assistantDoctor: {},
  teamUserList: [],
  supervisorUserIds: [],
  serviceProduct: { receptionTimeSetting: [] },
}

/** The stored drafts, by team id. Those that an older version of the app stored in another shape are left out. */
const drafts = () =>
  Object.fromEntries(
    Object.entries(storage.get('create-team') ?? {}).filter(([, draft]) =>
      hasShapeOf({ team: SHAPE }, draft),
    ),
  )

export const draftOf = (teamId = ''): TeamDraft | undefined => drafts()[teamId]

/** The team of a draft, for the pages that open from a step of the wizard. */
export const draftTeamOf = (teamId?: string) => draftOf(teamId)?.team

/**
 * Stores the draft of one team. Each team has its own, because the doctor may edit another team before this one is
 * finished.
 */
export const keepDraft = (teamId: string, draft: TeamDraft) =>
  storeDraft('create-team', { ...drafts(), [teamId]: draft })

export function clearDraft(teamId = '') {
  const { [teamId]: _, ...others } = drafts()
  storeDraft('create-team', Object.keys(others).length ? others : undefined)
}

/** When the team was last edited, if the app closed with unsaved changes of it. */
export function unsavedSince(teamId: string) {
  const { team, before, since } = draftOf(teamId) ?? {}
  return JSON.stringify(team) === JSON.stringify(before) ? undefined : since
}

export const REMINDER_OPTIONS = [
  { name: '短信通知', val: 'Message' },
  { name: '不提醒', val: 'None' },
]

/** The names of the fields that the steps change. */
export const FIELD_NAMES = {
  teamName: '团队名称',
  specialty: '团队简介',
  intro: '擅长领域',
  chargeType: '收费类型',
  followupServicePrice: '收费价格',
  isLimitFree: '限免设置',
  limitFreeSettingObj: '限免设置',
  welcomeConfigObj: '欢迎语',
  replyTime: '回复时效',
  remindTypeObj: '提醒方式',
  assistantDoctor: '团队医助',
  teamUserList: '成员设置',
  isAllMemberSupervisor: '默认主管医生',
  supervisorUserIds: '默认主管医生',
  isUpdatePrevious: '默认主管医生',
  receptionAmount: '接诊金额',
  receptionAmountYuan: '接诊金额',
  serviceProduct: '接诊时间',
} satisfies Partial<Record<keyof FullTeam, string>>

const yuanText = (fen = 0) => `${fen / 100}元`

/** Functions that turn the values of the team's fields into text, for the question which of two versions to keep. */
export const FIELD_TEXTS = {
  chargeType: (type: FullTeam['chargeType']) => (type === 'Charge' ? '收费' : '免费'),
  limitFreeSettingObj: ({ limitFreeDays, limitFreeCount }: LimitFreeSetting) =>
    [limitFreeDays && `${limitFreeDays}天`, limitFreeCount && `${limitFreeCount}条`]
      .filter(Boolean)
      .join('、'),
  remindTypeObj: ([type]: string[]) => REMINDER_OPTIONS.find(({ val }) => val === type)?.name ?? '',
  teamUserList: (members: TeamMember[]) =>
    members
      .map(({ name = '', title = '' }) => `${name} ${title}`.trim())
      .filter(Boolean)
      .join('、'),
  isAllMemberSupervisor: (isAll: boolean) => (isAll ? '全员' : ''),
  isUpdatePrevious: (isForAll: boolean) =>
    isForAll ? '变更团队内所有患者的主管医生' : '仅对后续加入团队的患者生效',
  receptionAmount: yuanText,
  // The same price as typed.
  receptionAmountYuan: () => '',
  servicePrice: yuanText,
  receptionTimeSetting: (rules: ReceptionRule[]) => rules.map(ruleText).join('\n'),
}

export const defaultPermissions = (catalogue: PermissionGroup[] = []) =>
  catalogue.flatMap(({ children = [] }) =>
    children.filter((entry) => entry.default).map(({ value }) => value),
  )

/**
 * The assistant's fields that are sent to the server. The others, such as the row's id, would look like a colleague's
 * change.
 */
const assistantChoice = ({
  assistantDoctorType,
  assistantDoctorTypeDesc,
  assistantDoctorUserId = null,
  assistantTitleType,
  permissions = null,
}: Assistant = {}): Assistant => ({
  assistantDoctorType,
  assistantDoctorTypeDesc,
  assistantDoctorUserId,
  assistantTitleType,
  permissions,
})

/**
 * A loaded team as a wizard edits it, without what an earlier edit has left in it. Sent back, `isUpdatePrevious` would
 * give all patients the team's default supervisors again, and `receptionAmountYuan` a price that was changed since.
 */
export const editableTeam = (team: FullTeam): FullTeam => ({
  ...team,
  isUpdatePrevious: undefined,
  receptionAmountYuan: undefined,
  assistantDoctor: team.assistantDoctor && assistantChoice(team.assistantDoctor),
})

/**
 * A loaded care group as its steps need it. "No reminder" is an option in the form, but an empty list on the server.
 */
export const careGroupDraft = (team: FullTeam): FullTeam => ({
  ...team,
  isLimitFree: team.isLimitFree ?? false,
  welcomeConfigObj: {
    message: team.welcomeConfigObj?.message ?? '',
    pictureUrls: team.welcomeConfigObj?.pictureUrls ?? [],
  },
  remindTypeObj: team.remindTypeObj?.length ? team.remindTypeObj : ['None'],
})

/**
 * Adds the picked doctors to the team. A doctor who is already a member keeps that row. One who was removed in this
 * draft gets the `stored` row back. The `id` of a pick is the doctor's and not a membership's, so it is dropped.
 */
export function addPicks(
  { teamUserList = [] }: FullTeam,
  picks: FoundDoctor[],
  defaults: string[],
  stored: TeamMember[] = [],
): TeamChange {
  const rowOf = (rows: TeamMember[], { userId }: FoundDoctor) => rows.find((row) => row.userId === userId)
  const added = picks
    .filter((pick) => !rowOf(teamUserList, pick))
    .map((pick) => {
      const { id: _doctorId, role: _profession, user, ...doctor } = pick
      return rowOf(stored, pick) ?? { permissions: defaults, headPic: user?.headPic, ...doctor }
    })
  return { teamUserList: [...teamUserList, ...added] }
}

export const changeMember = (team: FullTeam, userId: string | undefined, change: TeamMember): TeamChange => ({
  teamUserList: team.teamUserList?.map((row) =>
    userId && row.userId === userId ? { ...row, ...change } : row,
  ),
})

/**
 * Removes a member. `supervisorUserIds` keeps the member's id, so that adding them again makes them a supervisor again.
 */
export const removeMember = (team: FullTeam, { userId }: TeamMember): TeamChange => ({
  teamUserList: team.teamUserList?.filter((member) => member.userId !== userId),
})

export const changeAssistant = (record: Assistant): TeamChange => ({
  assistantDoctor: assistantChoice({ ...record, assistantDoctorUserId: record.userId }),
})

export const doctorsOf = (team?: FullTeam) => team?.teamUserList?.filter((row) => !row.isPlatformUser) ?? []

/**
 * The default supervisors in this draft. A row's own mark comes from the server and does not include the draft's
 * changes, so it counts only where the server has sent no ids.
 */
export const supervisorsOf = (team: FullTeam): SupervisorSetting => ({
  isAllMemberSupervisor: team.isAllMemberSupervisor,
  supervisorUserList: doctorsOf(team).map((row) => ({
    ...row,
    isSupervisor: team.supervisorUserIds?.some((id) => id === row.userId) ?? row.isSupervisor,
  })),
})

/** The members who can be given a title or rights, or be removed. */
export const shownMembers = (team: FullTeam) =>
  doctorsOf(team).filter((row) => row.userId !== team.adminUserId)

/**
 * Whether the member is the assistant in this draft. The row's own mark comes from the server, and does not include the
 * draft's changes.
 */
export const isAssistant = ({ assistantDoctor }: FullTeam, { userId }: TeamMember) =>
  assistantDoctor?.assistantDoctorType === 'Team' && assistantDoctor.assistantDoctorUserId === userId

export const assistantName = (team: FullTeam) =>
  team.assistantDoctor?.assistantDoctorType === 'Platform'
    ? team.assistantDoctor.assistantDoctorTypeDesc || '平台医助'
    : team.teamUserList?.find((member) => isAssistant(team, member))?.name

/** The assistant's name and title. */
export const assistantText = (team: FullTeam) => {
  const title = assistantTitles('Team').find(
    ({ value }) => value === team.assistantDoctor?.assistantTitleType,
  )
  return [assistantName(team), title?.name].filter(Boolean).join(' ')
}

function reduced(team: FullTeam, withNames: boolean): FullTeamBody {
  return {
    ...team,
    assistantDoctor: { ...assistantChoice(team.assistantDoctor), assistantDoctorTypeDesc: undefined },
    supervisorUserIds: team.supervisorUserIds?.filter((id) =>
      team.teamUserList?.some(({ userId }) => userId === id),
    ),
    teamUserList: (team.teamUserList ?? []).map((member) => ({
      userId: member.userId ?? '',
      id: member.id ?? '',
      permissions: member.permissions ?? [],
      title: member.title ?? '',
      ...(withNames && { name: member.name ?? '' }),
    })),
  }
}

export const careGroupBody = (team: FullTeam): FullTeamBody => ({
  ...reduced(withoutInvalidNumbers(team), false),
  // Turns off a free trial that was only half filled in, since a free care group hides its fields.
  ...(trialFault(team) && { isLimitFree: false, limitFreeSettingObj: NO_TRIAL }),
  remindTypeObj: team.remindTypeObj?.includes('None') ? [] : team.remindTypeObj,
})

export const clinicBody = (team: FullTeam): FullTeamBody => ({
  ...reduced(team, true),
  receptionAmountYuan: team.receptionAmountYuan === undefined ? undefined : Number(team.receptionAmountYuan),
  serviceProduct: team.serviceProduct && {
    ...team.serviceProduct,
    receptionTimeSetting: team.serviceProduct.receptionTimeSetting?.map(wireRule),
  },
})
