import type { Physician, PlatformRole, UserInfo, UserRole } from '@/common/user'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { ACCOUNTS, type Account } from './accounts'
import { certificate, face, qrCode } from './pictures'

export const HOSPITALS = {
  main: { careSiteId: 'hospital-1', careSiteName: '澜栖市肿瘤医院' },
  general: { careSiteId: 'hospital-2', careSiteName: '澜栖市第一人民医院' },
  university: { careSiteId: 'hospital-3', careSiteName: '云泽医科大学附属医院' },
}

/** Department names by code. */
export const DEPARTMENTS = {
  '101': '肿瘤内科',
  '102': '肿瘤外科',
  '103': '放疗科',
  '201': '呼吸内科',
  '202': '消化内科',
  '203': '血液科',
  '301': '胸外科',
  '302': '乳腺外科',
  '401': '影像科',
  '402': '病理科',
  '500': '药剂科',
}

/** Title names by code. */
export const POSITIONS = {
  '1': '主任医师',
  '2': '副主任医师',
  '3': '主治医师',
  '4': '住院医师',
  '5': '医师',
  '105': '教授',
  '100': '主任护师',
  '101': '副主任护师',
  '102': '主管护师',
  '103': '护师',
  '104': '护士',
  '200': '主管药师',
}

type Department = keyof typeof DEPARTMENTS
type Position = keyof typeof POSITIONS

interface Person {
  department: Department
  position?: Position
  role?: UserRole
  female?: boolean
  hospital?: keyof typeof HOSPITALS
  physician?: Physician
  user?: Partial<UserInfo>
}

/** The fields of a doctor who has been filed (备案). */
export const FILED = { isRecorded: true, recordStatus: 'Complete' }
const BOTH_PLATFORMS: Physician = { platformRoleObj: ['PatientManage', 'DataManage'] }
const SELLS_SERVICES = { physicianWhiteList: true, isEnabledFollowup: true }

const PEOPLE: Record<Exclude<Account, 'newcomer'>, Person> = {
  doctor: {
    department: '101',
    position: '1',
    physician: { ...FILED, ...BOTH_PLATFORMS, prizeAmount: 360 },
    user: {
      ...SELLS_SERVICES,
      isPatientManagerAdminUser: true,
      extData: JSON.stringify({ trial_modules: ['orvena'] }),
      userReception: {
        esignStatus: true,
        weatherInMdtTeam: true,
        receptionAmountYuan: 300,
        inquiryTeamId: 'team-personal',
      },
    },
  },
  member: { department: '101', position: '3', female: true, physician: BOTH_PLATFORMS },
  nurse: { department: '101', position: '102', role: 'Nurse', female: true },
  pharmacist: {
    department: '500',
    role: 'Pharmacist',
    physician: { ...FILED, positionName: '主管药师' },
    user: { firstPharmacist: true },
  },
  dispenser: {
    department: '500',
    role: 'Dispense',
    female: true,
    physician: { ...FILED, positionName: '药师' },
    user: { firstPharmacist: true },
  },
  dataManager: { department: '101', position: '5', physician: { platformRoleObj: ['DataManage'] } },
  waiting: { department: '103', position: '4', physician: { isAudited: false, tempStatus: 'Wait' } },
  refused: {
    department: '201',
    position: '3',
    female: true,
    physician: { isAudited: false, tempStatus: 'Refused', tempAuditRemark: '执业证书照片不清晰，请重新上传' },
  },
  changing: {
    department: '301',
    position: '2',
    hospital: 'general',
    physician: { ...BOTH_PLATFORMS, tempStatus: 'Wait' },
  },
  teamless: {
    department: '202',
    position: '3',
    hospital: 'general',
    physician: BOTH_PLATFORMS,
    user: { userReception: { isHomepageBullet: true } },
  },
  teamlessNurse: { department: '302', position: '103', role: 'Nurse', female: true },
  manyTeams: { department: '102', position: '1', hospital: 'university' },
}

/** `colleague-1` to `colleague-20`: certified doctors, who sign in as 13900000001 and so on. */
const COLLEAGUES: [name: string, department: Department, position: Position, female?: boolean][] = [
  ['陈景行', '301', '1'],
  ['顾南星', '103', '2', true],
  ['陆云帆', '401', '2'],
  ['唐若琳', '402', '1', true],
  ['韩立秋', '101', '3'],
  ['宋予安', '302', '2', true],
  ['江望舒', '202', '1'],
  ['程以宁', '201', '3', true],
  ['谢长风', '102', '105'],
  ['温如许', '203', '2', true],
  ['罗致和', '301', '3'],
  ['夏知微', '101', '4', true],
  ['方砚秋', '103', '1'],
  ['秦书瑶', '302', '3', true],
  ['杜仲明', '202', '2'],
  ['黎初晴', '401', '3', true],
  ['魏承泽', '102', '2'],
  ['乔语桐', '101', '2', true],
  ['高慕白', '201', '1'],
  ['欧阳静姝', '402', '4', true],
]

/** The invitation codes on a doctor's business card, given with the first approval. */
export function cardCodes(world: World, { id, phoneNo = '' }: UserInfo): Physician {
  const inviteCode = `${phoneNo.slice(1, 3)}${phoneNo.slice(-4)}`
  return {
    qrCode: qrCode(world, `${world.origin}/sandbox/follow?inviteCode=${inviteCode}`),
    qrCodeId: `qr-${id}`,
    invitationCode: `INV${inviteCode}`,
    inviteCode,
  }
}

function seedUser(world: World, id: string, phoneNo: string, name: string, person: Person): UserInfo {
  const { role = 'Doctor', department, position, female, hospital = 'main' } = person
  const departmentName = DEPARTMENTS[department]
  const paper = (title: string) => certificate(world, title, [`姓名：${name}`, `科室：${departmentName}`])
  return {
    id,
    phoneNo,
    role,
    isTest: false,
    userReception: {},
    physician: {
      id: `physician-${id}`,
      name,
      role,
      ...HOSPITALS[hospital],
      departmentId: department,
      departmentName,
      positionId: position,
      positionName: position && POSITIONS[position],
      headImg: face(world, name, { coat: true, female }),
      idCardImg: [paper('身份证（人像面）'), paper('身份证（国徽面）')],
      licenseImg: [paper('执业证书（第一页）'), paper('执业证书（第二页）')],
      intro: `长期在${departmentName}从事临床工作，重视肿瘤患者的全程管理与院外随访。`,
      specialty: '肺癌、乳腺癌及消化道肿瘤的规范化诊疗，治疗相关不良反应的处理。',
      isAudited: true,
      auditStatus: person.physician?.isAudited === false ? undefined : 'Audited',
      tempStatus: 'Approval',
      platformRoleObj: ['PatientManage'],
      ...(person.physician?.isAudited !== false && cardCodes(world, { id, phoneNo })),
      prizeAmount: 0,
      ...person.physician,
    },
    ...person.user,
  }
}

/** The user that a first sign-in registers: a phone number, and no identity yet. */
export const newUser = (id: string, phoneNo: string): UserInfo => ({
  id,
  phoneNo,
  userReception: {},
  physician: { isAudited: false },
})

/** All users, as `/user/current-get` gives them. An account's id is its name in `ACCOUNTS`, such as `doctor`. */
export const usersIn = table((world): UserInfo[] => [
  ...Object.entries(PEOPLE).map(([id, person]) => {
    const { phoneNo, name } = ACCOUNTS[id as Account]
    // A copy of the seed, since users are changed in place, and the next world must not start with the changes.
    return seedUser(world, id, phoneNo, name, structuredClone(person))
  }),
  newUser('newcomer', ACCOUNTS.newcomer.phoneNo),
  ...COLLEAGUES.map(([name, department, position, female], index) =>
    seedUser(world, `colleague-${index + 1}`, String(13900000001 + index), name, {
      department,
      position,
      female,
      hospital: (['main', 'general', 'university'] as const)[index % 3],
      physician: FILED,
      user: SELLS_SERVICES,
    }),
  ),
])

/** The user with that id or phone number. If there is none, the call fails. */
export const userOf = (world: World, idOrPhone: string | undefined): UserInfo =>
  usersIn(world).find((user) => user.phoneNo === idOrPhone) ?? requireRow(usersIn(world), idOrPhone)

export const physicianOf = (world: World, userId?: string) =>
  userId ? userOf(world, userId).physician : undefined

/** The platform each user works in, by user id; `PatientManage` for those not listed. */
export const platformRolesIn = table(() => new Map<string, PlatformRole>([['dataManager', 'DataManage']]))
