import type { Category } from '@/common/categories'
import type { Physician } from '@/common/user'
import type { CareSite, InvitationActivityConfig, OlderRecord } from '@/features/doctors/api'
import { table, type World } from '../world'
import { cover, reportSheet } from './pictures'
import { DEPARTMENTS, HOSPITALS, POSITIONS, userOf } from './users'

const TOWNS = ['云泽', '青禾', '临溪', '望川', '松陵', '白鹭', '栖霞山', '南屏', '鹤汀', '锦澜', '沐阳']
const KINDS = ['市第一人民医院', '市第二人民医院', '市第三人民医院', '县人民医院']

/** The hospitals to choose from. Exactly 45 of them match "人民医院". */
export const CARE_SITES: CareSite[] = [
  ...Object.values(HOSPITALS).map(({ careSiteName }) => careSiteName),
  '澜栖市肿瘤医院（东院区）',
  '云泽医科大学附属肿瘤医院滨江国际医学中心',
  '泓屿肿瘤互联网医院',
  '青禾中医药大学附属中西医结合医院',
  ...TOWNS.flatMap((town) => KINDS.map((kind) => town + kind)),
  ...TOWNS.slice(0, 5).map((town) => `${town}市妇幼保健院`),
].map((orgName, index) => ({ id: `hospital-${index + 1}`, orgName }))

const category = (kind: string, code: string, name: string): Category => ({
  id: `${kind}-${code}`,
  code,
  name,
})

/** A department belongs to the group whose code starts with the same digit. */
export const DEPARTMENT_TREE: Category[] = [
  ...Object.entries({ 1: '肿瘤科', 2: '内科', 3: '外科', 4: '医技科室' }).map(([digit, name]) => ({
    ...category('department', `${digit}00`, name),
    children: Object.entries(DEPARTMENTS)
      .filter(([code]) => code.startsWith(digit))
      .map(([code, child]) => category('department', code, child)),
  })),
  category('department', '500', DEPARTMENTS[500]),
]

export const TITLES = Object.entries(POSITIONS).map(([code, name]) => category('position', code, name))

/** The fields that a doctor submits for certification. An approval copies them into the doctor's record. */
export function certifiedFields(record: Physician) {
  const { role, name, careSiteName, departmentId, departmentName, positionId, positionName, headImg } = record
  return {
    role,
    name,
    // A hospital typed by hand is filed with its name as its id.
    careSiteId: record.careSiteId || careSiteName,
    careSiteName,
    departmentId,
    departmentName,
    positionId,
    positionName,
    headImg,
    idCardImg: record.idCardImg ?? [],
    licenseImg: record.licenseImg ?? [],
    qualificationImg: record.qualificationImg ?? [],
    titleCertificateImg: record.titleCertificateImg ?? [],
  } satisfies Physician
}

interface Submission {
  fields: ReturnType<typeof certifiedFields>
  /** Whether the doctor has loaded the submission for certification since it was refused. */
  refusalSeen?: boolean
}

const recordOf = (world: World, userId: string) => userOf(world, userId).physician ?? {}

/** The submissions for certification that wait or were refused, by user id. */
export const submissionsIn = table((world) => {
  const submission = (userId: string, change?: Physician): [string, Submission] => [
    userId,
    { fields: certifiedFields({ ...recordOf(world, userId), ...change }) },
  ]
  return new Map([
    submission('waiting'),
    submission('refused'),
    submission('changing', { ...HOSPITALS.university, positionId: '1', positionName: POSITIONS[1] }),
  ])
})

/** The doctors' certification records as the older certification pages load them. */
export const olderRecordsIn = table((world): OlderRecord[] => {
  const older = (id: string, userId: string, review?: OlderRecord): OlderRecord => {
    const record = recordOf(world, userId)
    const { intro, specialty } = record
    const { phoneNo } = userOf(world, userId)
    return { id, ...certifiedFields(record), phoneNo, intro, specialty, auditStatus: 'Approved', ...review }
  }
  return [
    older('older-doctor', 'doctor'),
    older('older-nurse', 'nurse'),
    older('older-pharmacist', 'pharmacist'),
    older('older-rejected', 'refused', {
      auditStatus: 'Rejected',
      auditResultMsg: '身份证照片反光，请重新拍摄',
    }),
  ]
})

export const invitationActivityIn = table((world): InvitationActivityConfig => ({
  isShow: true,
  showContent: '邀请同行加入Tavio，完成认证即可获得澜豆',
  firstRulePagePic: cover(world, '邀请同行 赢取澜豆'),
  secondRulePagePic: reportSheet(world, '澜豆活动规则', [
    '1. 把邀请名片分享给同行',
    '2. 同行注册后，获得澜豆',
    '3. 同行完成认证后，再得澜豆',
  ]),
}))
