import type { Team, TeamRole, TeamType, TeamUser } from '@/common/team'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { dateText, daysAgo, daysAhead } from './dates'

/** The seeded teams. Unless said otherwise, the account `doctor` leads them. */
export const TEAM = {
  /** The default care group, free of charge, with most of the patients. */
  main: 'team-main',
  paid: 'team-paid',
  digestive: 'team-digestive',
  /** A team without patients and without another member, so it can be deleted. */
  empty: 'team-empty',
  /** A team led by `colleague-1`, in which `doctor` has few rights. */
  joined: 'team-joined',
  /** A team led by `colleague-7`, of which `doctor` is a member without any role. */
  noRole: 'team-no-role',
  /** A team without a lead doctor. */
  leaderless: 'team-leaderless',
  /** A team led by `colleague-2`, of which `doctor` is no member. */
  outside: 'team-outside',
  personal: 'team-personal',
  mdt: 'team-mdt',
  /** An MDT clinic led by `colleague-9`, which `doctor` joined. */
  mdtJoined: 'team-mdt-joined',
  caseStudy: 'team-case-study',
  dataManage: 'team-data',
} as const

/** A team's fields that are the same for every user. The other fields of a `Team` are derived from its members. */
export interface StoredTeam extends Team {
  teamType: TeamType
  /** Whether the team was deleted. Its row stays, for its patients' history. */
  deleted?: boolean
  isAllMemberSupervisor?: boolean | null
}

export interface Member extends TeamUser {
  teamId: string
  role: TeamRole[]
  permissions: string[]
  /** Whether the member has chosen this team as the default one. */
  isDefault?: boolean
  /** The member's fee in an MDT clinic, in yuan. */
  receptionAmountYuan?: number
}

const OVERVIEW_MODULES =
  'Diagnose Inspect BioMarker Treatment PatientReport Scale Evaluation Ae DeathCertificate'.split(' ')

/** A team as it is when just created. */
export const newTeam = (id: string, teamName: string, teamType: TeamType = 'PatientManager'): StoredTeam => ({
  id,
  teamName,
  teamType,
  chargeType: 'Free',
  isAllMemberSupervisor: false,
  generalTypes: [...OVERVIEW_MODULES],
})

/** The ids of so many teams that their names are too long for the customer-service page. */
const MANY_TEAM_IDS = Array.from({ length: 30 }, (_, index) => `team-many-${index + 1}`)

const OFFICE_HOURS = {
  startTime: '09:00',
  endTime: '18:00',
  showTime: '09:00~18:00',
  time: '09时00分 至 18时00分',
  defTime: [9, 0, 0, 18, 0],
}

export const teamsIn = table((): StoredTeam[] => [
  {
    ...newTeam(TEAM.main, '肿瘤全程管理组'),
    specialty: '为肺癌及消化道肿瘤患者提供治疗期与康复期的全程随访。',
    welcomeConfigObj: { message: '您好，欢迎加入。请先上传近期的病历和检查报告。', pictureUrls: [] },
  },
  {
    ...newTeam(TEAM.paid, '乳腺肿瘤随访组'),
    specialty: '乳腺癌术后随访、内分泌治疗与靶向治疗的院外管理。',
    chargeType: 'Charge',
    isLimitFree: true,
    limitFreeSettingObj: { limitFreeType: 'Count', limitFreeCount: 5 },
  },
  newTeam(TEAM.digestive, '消化道肿瘤管理组'),
  newTeam(TEAM.empty, '新药观察组'),
  newTeam(TEAM.joined, '胸外科术后管理组'),
  newTeam(TEAM.noRole, '肝胆肿瘤管理组'),
  newTeam(TEAM.leaderless, '日间化疗随访组'),
  newTeam(TEAM.outside, '放疗随访组'),
  {
    ...newTeam(TEAM.personal, '林知远医生的诊室', 'Personal'),
    intro: '肺癌的靶向治疗与免疫治疗。',
    receiptInquiry: true,
    receiptInquiryAmountYuan: 100,
    receptionPeriodType: 2,
    receptionPeriodDate: '[]',
    receptionPeriodTime: JSON.stringify(OFFICE_HOURS),
  },
  {
    ...newTeam(TEAM.mdt, '肺癌多学科门诊', 'Consultation'),
    specialty: '肿瘤内科、胸外科、放疗科与影像科联合出诊。',
    intro: '局部晚期及疑难肺癌的综合治疗。',
    serviceProduct: {
      receptionTimeSetting: [
        {
          receptionTimeType: 'RepeatTimePeriod',
          receptionTimeRepeatType: 'ByWeek',
          startDate: `${dateText(daysAgo(14))} 00:00:00`,
          endDate: `${dateText(daysAhead(90))} 00:00:00`,
          repeatConfig: [2, 4],
          startTime: '14:00',
          endTime: '16:00',
          skipHolidays: false,
        },
        {
          receptionTimeType: 'StartTime',
          startDate: `${dateText(daysAhead(3))} 00:00:00`,
          startTime: '10:00',
        },
      ],
    },
  },
  newTeam(TEAM.mdtJoined, '胃肠肿瘤多学科门诊', 'Consultation'),
  newTeam(TEAM.caseStudy, '疑难病例讨论组', 'CaseStudy'),
  newTeam(TEAM.dataManage, '肿瘤内科数据管理组', 'DataManage'),
  ...MANY_TEAM_IDS.map((id, index) => newTeam(id, `肿瘤外科术后康复第${index + 1}管理组`)),
])

const FEW_RIGHTS = ['DealPatientQuestion', 'InvitePatient']

/** The id of a seeded doctor's membership in a team. */
export const memberId = (userId: string, teamId: string) => `${userId}-in-${teamId}`

type Seat = Partial<Member>

const leads = (userId: string, rest?: Seat): Seat => ({
  userId,
  role: ['Admin', 'Doctor'],
  title: '主诊医生',
  isSupervisor: true,
  ...rest,
})

const joins = (userId: string, rest?: Seat): Seat => ({
  userId,
  role: ['Doctor'],
  title: '主治医生',
  permissions: FEW_RIGHTS,
  ...rest,
})

const assists = (userId: string, rest?: Seat): Seat =>
  joins(userId, {
    role: ['Doctor', 'AssistantDoctor'],
    title: '',
    assistantDoctorType: 'Team',
    assistantTitleType: 'Assistant',
    permissions: [...FEW_RIGHTS, 'CustomReply', 'UpdateCategory', 'DataMissingRemind'],
    ...rest,
  })

const PLATFORM_ASSISTANT: Seat = {
  role: ['AssistantDoctor'],
  assistantDoctorType: 'Platform',
  assistantDoctorTypeDesc: '平台医助',
  assistantTitleType: 'Assistant',
  permissions: FEW_RIGHTS,
}

const SEATS: Record<string, Seat[]> = {
  [TEAM.main]: [
    leads('doctor', { isDefault: true }),
    joins('member', { isDefault: true, isSupervisor: true }),
    joins('colleague-5', { title: '临床医生', permissions: [...FEW_RIGHTS, 'UpdateTeamUser', 'updateTeam'] }),
    assists('nurse', { isDefault: true }),
  ],
  [TEAM.paid]: [leads('doctor'), joins('member'), joins('colleague-6'), PLATFORM_ASSISTANT],
  [TEAM.digestive]: [leads('doctor'), joins('member'), joins('colleague-7')],
  [TEAM.empty]: [leads('doctor')],
  [TEAM.joined]: [leads('colleague-1', { isDefault: true }), joins('doctor'), joins('colleague-11')],
  [TEAM.noRole]: [leads('colleague-7'), { userId: 'doctor' }],
  [TEAM.leaderless]: [joins('doctor'), joins('nurse')],
  [TEAM.outside]: [leads('colleague-2', { isDefault: true }), joins('colleague-13')],
  [TEAM.personal]: [leads('doctor')],
  [TEAM.mdt]: [
    leads('doctor', { receptionAmountYuan: 300 }),
    ...['colleague-1', 'colleague-2', 'colleague-3'].map((id) => joins(id, { receptionAmountYuan: 200 })),
  ],
  [TEAM.mdtJoined]: [
    leads('colleague-9', { receptionAmountYuan: 400 }),
    ...['doctor', 'colleague-7'].map((id) => joins(id, { receptionAmountYuan: 300 })),
  ],
  [TEAM.caseStudy]: [leads('doctor'), joins('member'), joins('colleague-1'), joins('colleague-4')],
  [TEAM.dataManage]: [
    leads('doctor', { permissions: ['AddPatient'] }),
    leads('dataManager', { title: '', isSupervisor: false, permissions: ['AddPatient'] }),
    leads('changing', { title: '', isSupervisor: false }),
    joins('member', { permissions: [] }),
  ],
  ...Object.fromEntries(MANY_TEAM_IDS.map((id) => [id, [leads('manyTeams')]])),
}

export const membersIn = table((): Member[] =>
  Object.entries(SEATS).flatMap(([teamId, seats]) =>
    seats.map((seat) => ({
      id: memberId(seat.userId ?? 'platform', teamId),
      teamId,
      role: [],
      permissions: [],
      ...structuredClone(seat),
    })),
  ),
)

export const teamNameOf = (world: World, teamId?: string) =>
  teamId && requireRow(teamsIn(world), teamId).teamName

export const membersOf = (world: World, teamId: string | undefined) =>
  membersIn(world).filter((member) => member.teamId === teamId)

/** The user ids of a team's members. The platform's assistant has none. */
export const memberIdsOf = (world: World, teamId: string) =>
  membersOf(world, teamId).flatMap(({ userId }) => userId ?? [])

/** The membership in the user's default team: the one that the user chose, else the first care group that is left. */
export function defaultSeatOf(world: World, userId: string | undefined) {
  const teamOf = ({ teamId }: Member) => requireRow(teamsIn(world), teamId)
  const seats = membersIn(world).filter((seat) => userId && seat.userId === userId && !teamOf(seat).deleted)
  return (
    seats.find((seat) => seat.isDefault) ?? seats.find((seat) => teamOf(seat).teamType === 'PatientManager')
  )
}

/** Who supervises a patient who joins the team. */
export function supervisorIdsOf(world: World, teamId: string) {
  const { isAllMemberSupervisor } = requireRow(teamsIn(world), teamId)
  return membersOf(world, teamId).flatMap(
    (one) => ((isAllMemberSupervisor || one.isSupervisor) && one.userId) || [],
  )
}

/** A user's membership in a team, if there is one. */
export const memberOf = (world: World, teamId: string | undefined, userId: string) =>
  membersOf(world, teamId).find((member) => member.userId === userId)

export const leadOf = (world: World, teamId: string) =>
  membersOf(world, teamId).find((member) => member.role.includes('Admin'))

/** The teams that a user is a member of. */
export const teamsOf = (world: World, userId: string) =>
  teamsIn(world).filter((team) => !team.deleted && memberOf(world, team.id, userId))

export const mayDo = (member: Member | undefined, permission: string) =>
  !!member && (member.role.includes('Admin') || member.permissions.includes(permission))
