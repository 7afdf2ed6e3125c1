import type { FilingStatus, PatientProfile, Sex, TeamPatientStatus } from '@/features/patients/api'
import { table, type World } from '../world'
import { BOWEL, BREAST, LIVER, LUNG, NODULE, STOMACH, type Course } from './cancers'
import { dateText, daysAgo, daysAhead, yearsAgo } from './dates'
import { groupsIn } from './patientGroups'
import { face } from './pictures'
import { seededRandom } from './random'
import { membersIn, TEAM } from './teams'

/** The patients on whom other seeds hang records, chats, plans and orders. All are named after herbs. */
export const PATIENT = {
  /** 林半夏, 58, EGFR-mutant lung cancer on osimertinib; holds a follow-up package. The fullest course. */
  lung: 'patient-lung',
  /** 杜远志, 63, bowel cancer with liver metastases, progressing under chemotherapy. */
  bowel: 'patient-bowel',
  /** 石决明, 67, stomach cancer on chemotherapy and immunotherapy. */
  stomach: 'patient-stomach',
  /** 白玉竹, 46, HER2-positive breast cancer after surgery; in the paid team, with a package. */
  breast: 'patient-breast',
  /** 夏青黛, 39, a lung nodule; joined yesterday, nothing uploaded. */
  newcomer: 'patient-newcomer',
  /** A patient whose name is too long for any line. */
  longName: 'patient-long-name',
  /** 秦苍术, 74, died of small-cell lung cancer. */
  dead: 'patient-dead',
  /** 叶紫苏, 52, moved from the main team to the paid one. */
  transferred: 'patient-transferred',
  /** 江厚朴, 61, went to another doctor. */
  unbound: 'patient-unbound',
  /** 金樱子, 55, waits for her check-in to be audited. */
  waiting: 'patient-waiting',
  /** 何景天, 49, whose check-in was refused. */
  rejected: 'patient-rejected',
  /** 高良姜, 60, in the team where the first doctor has few rights. */
  joined: 'patient-joined',
} as const

export interface StoredPatient extends PatientProfile {
  name: string
  /** The patient's disease and treatments, on which the screening criteria work. */
  course: Course
  diagnosedAt: number
  /** When the patient's first medical record was uploaded. */
  filedAt?: number
}

export interface StoredTeamPatient {
  id: string
  teamId: string
  patientId: string
  status: TeamPatientStatus
  remark?: string
  /** The ids of the patient's groups and tags. */
  groupIds: string[]
  /** The doctor with whom the patient checked in. */
  bindUserId?: string
  /** The doctor through whose share the patient came. */
  shareUserId?: string
  auditUserId?: string
  supervisorUserIds: string[]
  /**
   * Whether every member of the team supervises the patient, also those who join later. Null: the choice was cleared.
   */
  isAllMemberSupervisor?: boolean | null
  createdAt: number
  auditedAt?: number
  /** The time of the last message in the patient's chat with this team. */
  lastMessageAt?: number
}

/** The id of a seeded patient's membership in a team. */
export const teamPatientId = (patientId: string, teamId: string) => `${patientId}-in-${teamId}`

interface Person {
  id: string
  name: string
  sex: Sex
  age: number
  course: Course
  teamId: string
  status: TeamPatientStatus
  /** The number of days since the patient's check-in. */
  days: number
  filing: FilingStatus
  /** The number of days left of the patient's follow-up package. */
  packageDays?: number
  isDeath?: boolean
  remark?: string
  groups: string[]
}

const lead = (
  id: string,
  [name, sex, age]: [string, Sex, number],
  course: Course | undefined,
  days: number,
  rest: Partial<Person> = {},
): Person => ({
  id,
  name,
  sex,
  age,
  days,
  course: course as Course,
  teamId: TEAM.main,
  status: 'Bind',
  filing: '已建档',
  groups: [],
  ...rest,
})

const LEADS = [
  lead(PATIENT.lung, ['林半夏', 'Woman', 58], LUNG[0], 400, {
    packageDays: 86,
    remark: '皮疹2级，复诊时留意',
    groups: ['靶向治疗', '重点关注', '依从性好', '肺癌真实世界研究'],
  }),
  lead(PATIENT.bowel, ['杜远志', 'Man', 63], BOWEL[0], 300, {
    remark: '肝转移进展，拟换二线方案',
    groups: ['化疗中', '重点关注', '外地患者', '止吐方案观察'],
  }),
  lead(PATIENT.stomach, ['石决明', 'Man', 67], STOMACH[0], 150, { groups: ['化疗中', '免疫治疗', '高血压'] }),
  lead(PATIENT.breast, ['白玉竹', 'Woman', 46], BREAST[0], 220, {
    teamId: TEAM.paid,
    packageDays: 5,
    groups: ['靶向治疗', '术后随访', '依从性好'],
  }),
  lead(PATIENT.newcomer, ['夏青黛', 'Woman', 39], NODULE[0], 1, { filing: '未上传' }),
  lead(PATIENT.longName, ['欧阳迷迭香·王不留行·夏枯草·千里光', 'Woman', 51], LUNG[3], 3, {
    filing: '建档中',
    groups: ['靶向治疗', '外地患者'],
  }),
  lead(PATIENT.dead, ['秦苍术', 'Man', 74], LUNG[4], 420, { isDeath: true, groups: ['化疗中'] }),
  lead(PATIENT.transferred, ['叶紫苏', 'Woman', 52], BREAST[1], 260, { status: 'Transfer' }),
  lead(PATIENT.unbound, ['江厚朴', 'Man', 61], LIVER[0], 190, { status: 'UnBind' }),
  lead(PATIENT.waiting, ['金樱子', 'Woman', 55], LUNG[2], 1, { status: 'Init', filing: '未建档' }),
  lead(PATIENT.rejected, ['何景天', 'Man', 49], NODULE[0], 9, { status: 'Rejected', filing: '未上传' }),
  lead(PATIENT.joined, ['高良姜', 'Man', 60], LUNG[1], 120, { teamId: TEAM.joined, groups: ['免疫治疗'] }),
]

const SURNAMES = [...'赵钱孙李周吴郑王冯陈沈韩杨朱许吕张曹']
const HERBS: Record<Sex, string[]> = {
  Man: '杜仲 苏木 川柏 南星 常山 重楼 黄柏 商陆 石韦 海松 文元 广白 京墨 防风 泽漆 大青 天冬 长卿 空青 凌泉 君迁 寒水 卷柏 龙骨 秦艽'.split(
    ' ',
  ),
  Woman:
    '白芷 佩兰 茯苓 连翘 丁香 紫菀 木香 辛夷 雪莲 芍药 灵芝 香薷 银杏 茵陈 豆蔻 菘蓝 忍冬 款冬 沉香 白薇 泽兰 丹参 青葙 玉簪 茜草'.split(
      ' ',
    ),
}

const CROWD: [count: number, teamId: string, status: TeamPatientStatus, courses: Course[]][] = [
  [24, TEAM.main, 'Bind', [...LUNG, ...BOWEL, ...LIVER, ...NODULE]],
  [3, TEAM.main, 'Init', LUNG],
  [1, TEAM.main, 'UnBind', LUNG],
  [1, TEAM.main, 'Rejected', STOMACH],
  [7, TEAM.paid, 'Bind', BREAST],
  [5, TEAM.digestive, 'Bind', [...STOMACH, ...BOWEL, ...LIVER]],
  [3, TEAM.joined, 'Bind', LUNG],
  [2, TEAM.noRole, 'Bind', LIVER],
  [4, TEAM.outside, 'Bind', [...LUNG, ...BREAST]],
]

const GROUP_OF_TREATMENT: Record<string, string> = {
  手术: '术后随访',
  化疗: '化疗中',
  靶向治疗: '靶向治疗',
  免疫治疗: '免疫治疗',
}

/** The patients without a story of their own: `patient-1` to `patient-50`. */
function crowd(): Person[] {
  const random = seededRandom('patients')
  const named = { Man: 0, Woman: 0 }
  const places = CROWD.flatMap(([count, teamId, status, courses]) =>
    Array.from({ length: count }, (_, turn) => ({
      teamId,
      status,
      course: courses[turn % courses.length] as Course,
    })),
  )
  return places.map((place, index) => {
    const sex = place.course.sex ?? (random.chance(0.6) ? 'Man' : 'Woman')
    const waiting = place.status === 'Init'
    return {
      ...place,
      id: `patient-${index + 1}`,
      name: `${random.pick(SURNAMES)}${HERBS[sex][named[sex]++ % HERBS[sex].length]}`,
      sex,
      age: random.int(38, 79),
      days: waiting ? random.int(1, 4) : random.int(4, 360),
      filing: waiting
        ? '未上传'
        : random.pick(['已建档', '已建档', '已建档', '建档中', '未建档', '未上传'] as const),
      packageDays: place.teamId === TEAM.paid && index % 2 ? random.int(10, 80) : undefined,
      remark:
        index % 9 === 4 ? random.pick(['女儿代为沟通', '每三周来院一次', '听力较差，请发文字']) : undefined,
      groups: [
        ...place.course.treatments.slice(-1).flatMap((treatment) => GROUP_OF_TREATMENT[treatment] ?? []),
        ...random.some(['重点关注', '依从性好', '外地患者', '高血压', '糖尿病'], random.int(0, 2)),
        ...(place.course.disease === '肺癌' && index % 3 === 0 ? ['肺癌真实世界研究'] : []),
      ],
    }
  })
}

const PEOPLE = [...LEADS, ...crowd()]

const HOMES = [
  ['浙江省', '杭州市', '西湖区'],
  ['江苏省', '苏州市', '吴中区'],
  ['上海市', '上海市', '徐汇区'],
  ['安徽省', '合肥市', '蜀山区'],
  ['四川省', '成都市', '武侯区'],
  ['内蒙古自治区', '呼和浩特市', '新城区'],
] as const

function profileOf(world: World, person: Person, index: number): StoredPatient {
  const { id, name, sex, age, course, packageDays } = person
  const random = seededRandom(id)
  const [provinceName, cityName, countyName] = random.pick(HOMES)
  const serial = String(index + 1).padStart(4, '0')
  const birthday = dateText(yearsAgo(age))
  return {
    id,
    name,
    sex,
    age,
    course,
    provinceName,
    cityName,
    countyName,
    headPic: index % 7 === 4 ? undefined : face(world, name, { female: sex === 'Woman', aged: age >= 65 }),
    phoneNo: `1360000${serial}`,
    isDeath: person.isDeath ?? false,
    disease: course.disease,
    tnm: course.tnm,
    lastDiagnoseTypeObj: [course.subtype, course.stage].filter((label) => label !== undefined),
    diagnosedAt: daysAgo(person.days + 14),
    filingStatusDesc: person.filing,
    filedAt: person.filing === '未上传' ? undefined : daysAgo(person.days, '15:00'),
    isFollowupVip: !!packageDays,
    ...(packageDays && {
      expirationDay: packageDays,
      expirationDate: `${dateText(daysAhead(packageDays))} 23:59:59`,
      expirationDesc: packageDays <= 30 ? `剩${packageDays}天` : undefined,
    }),
    relationship: age > 65 ? { Man: '父亲', Woman: '母亲' }[sex] : '本人',
    idCardTypeDesc: '身份证',
    // An identity number that nobody can have: no district has the code 000000.
    idCard: `000000${birthday.replaceAll('-', '')}${serial}`,
    birthday: `${birthday} 00:00:00`,
    emergencyContactRelationship: '配偶',
    emergencyContactPerson: `${random.pick(SURNAMES)}甘草`,
    emergencyContactNumber: `1370000${serial}`,
    isKnowPatient: age < 72,
    maritalStatus: '已婚',
    ethnic: '汉族',
    job: random.pick(['Technical', 'ClerkRelated', 'ServiceWorker', 'AgricultureWater', 'Other']),
    education: random.pick(['初中', '高中', '大专', '本科']),
    income: random.pick(['5万以下', '5-10万', '10-20万']),
    medicalPaymentType: random.pick(['城镇职工基本医疗保险', '城镇居民基本医疗保险', '全自费']),
    medicalCard: `DEMO${serial}`,
    nativePlace: provinceName,
    birthProvinceName: provinceName,
    birthCityName: cityName,
    birthCountyName: countyName,
  }
}

export const patientsIn = table((world) => PEOPLE.map((person, index) => profileOf(world, person, index)))

export const patientOf = (world: World, id: string | undefined) =>
  patientsIn(world).find((patient) => patient.id === id)

function membershipOf(world: World, person: Person, index: number): StoredTeamPatient {
  const { id, teamId, status, days } = person
  const doctors = membersIn(world).filter((member) => member.teamId === teamId && member.isSupervisor)
  const [leadId, ...otherIds] = doctors.flatMap((member) => member.userId ?? [])
  // Every fifth patient of the crowd is supervised by another member than the lead doctor.
  const supervisorId = (index >= LEADS.length && index % 5 === 0 && otherIds[0]) || leadId
  const audited = status !== 'Init'
  return {
    id: teamPatientId(id, teamId),
    teamId,
    patientId: id,
    status,
    remark: person.remark,
    groupIds: groupsIn(world)
      .filter((group) => audited && group.teamId === teamId && person.groups.includes(group.name))
      .map((group) => group.id),
    bindUserId: leadId,
    shareUserId: index % 4 === 0 && !audited ? otherIds[0] : undefined,
    auditUserId: audited ? leadId : undefined,
    supervisorUserIds: supervisorId ? [supervisorId] : [],
    createdAt: daysAgo(days, '08:30'),
    auditedAt: audited ? daysAgo(days, '10:00') + index * 60_000 : undefined,
    lastMessageAt:
      audited && person.filing !== '未上传'
        ? daysAgo(person.isDeath ? 36 : Math.min(days, 1 + index), '16:20')
        : undefined,
  }
}

export const teamPatientsIn = table((world) => {
  const alsoIn = (teamId: string, id: string, days: number) =>
    PEOPLE.filter((person) => person.id === id).map((person): Person => ({
      ...person,
      teamId,
      days,
      status: 'Bind',
    }))
  const handedToDataManagers = PEOPLE.filter(
    ({ teamId, status }) => teamId === TEAM.main && status !== 'Init' && status !== 'Rejected',
  )
  return [
    ...PEOPLE,
    ...alsoIn(TEAM.paid, PATIENT.transferred, 30),
    ...alsoIn(TEAM.outside, PATIENT.unbound, 20),
    ...handedToDataManagers.map((person) => ({ ...person, teamId: TEAM.dataManage })),
  ].map((person, index) => membershipOf(world, person, index))
})

/** A patient's membership in a team, if there is one. */
export const teamPatientOf = (world: World, teamId: string | undefined, patientId: string | undefined) =>
  teamPatientsIn(world).find((row) => row.teamId === teamId && row.patientId === patientId)

/** Whether a member of the team supervises the patient. */
export const isSupervisedBy = (row: StoredTeamPatient, userId: string) =>
  !!row.isAllMemberSupervisor || row.supervisorUserIds.includes(userId)
