import type { Call, MinorWrite, Write } from './server/endpoints'

export type UserRole = 'Doctor' | 'Nurse' | 'Pharmacist' | 'Dispense'

/** The part of the app that the user works in: the doctors' platform or the data manager's workspace. */
export type PlatformRole = 'PatientManage' | 'DataManage'

/** A doctor's identity and certification. */
export interface Physician {
  id?: string
  name?: string
  role?: UserRole
  /** The id of the doctor's hospital. For a hospital that was typed by hand it equals `careSiteName`. */
  careSiteId?: string | null
  careSiteName?: string
  departmentId?: string
  departmentName?: string
  positionId?: string
  positionName?: string
  headImg?: string
  /** The pictures of the ID card: front, then back. */
  idCardImg?: string[]
  licenseImg?: string[]
  qualificationImg?: string[]
  titleCertificateImg?: string[]
  intro?: string
  specialty?: string
  /** Whether a certification of the doctor was ever approved. */
  isAudited?: boolean
  /** The state of the certification: `Audited` for a certified doctor. */
  auditStatus?: string
  /** The state of the certification that was submitted last; absent when none ever was. */
  tempStatus?: 'Wait' | 'Refused' | 'Approval'
  tempAuditRemark?: string
  platformRoleObj?: PlatformRole[]
  isRecorded?: boolean
  /** The state of the filing (备案) without which a doctor may not prescribe: `Complete` once it is done. */
  recordStatus?: string
  qrCode?: string
  qrCodeId?: string
  invitationCode?: string
  /** The code that patients type in the service's official account. */
  inviteCode?: string
  prizeAmount?: number
}

/** The doctor's online-reception settings and counters. */
export interface UserReception {
  /** Whether the doctor is asked to sign the practice agreement after signing in. */
  isHomepageBullet?: boolean
  showBulletBox?: boolean
  /** Whether the tabs 主页 and 我的 have a dot. */
  showHpoct?: boolean
  /** Whether the doctor was invited to an MDT clinic and has not set it up. */
  showPersonalReceptionArea?: boolean
  inquiryTeamId?: string
  weatherInMdtTeam?: boolean
  esignStatus?: boolean
  /** The doctor's fee in an MDT clinic. */
  receptionAmountYuan?: number
  /** The numbers of MDT orders: all, those to serve and those in service. */
  totalCount?: number
  toBeServeredTotalCount?: number
  inServerTotalCount?: number
  /** The number of MDT orders and personal inquiries together. */
  totalTradeCount?: number
  initInquiryTradeCount?: number
  confirmInquiryTradeCount?: number
  fileUrl?: string
  fileName?: string
  bankCardNo?: string
  bankName?: string
  bankBranch?: string
  bankProvince?: string
  bankCity?: string
}

export interface UserInfo {
  id: string
  phoneNo?: string
  /** The picture that the user chose; it goes before the certification's `headImg`. */
  headPic?: string
  /** The user's profession. A user without one is a doctor. */
  role?: UserRole
  isTest?: boolean
  physician?: Physician
  userReception?: UserReception
  physicianWhiteList?: boolean
  firstPharmacist?: boolean
  isEnabledFollowup?: boolean
  isPatientManagerAdminUser?: boolean
  /** Further settings of the user, as a record or as JSON text. */
  extData?: Record<string, unknown> | string
}

/** The platform the user works in and, in the data manager's workspace, the team worked for. */
export interface UserPlatform {
  platform?: PlatformRole
  includes?: PlatformRole[]
  dataManageTeamId?: string
  teamName?: string
  teamPermissionEnumList?: string[]
  teamRole?: string[]
}

export interface Credentials {
  phoneNo: string
  captcha: string
  outerAuth?: { outerPlatform: 'GeTui'; outerOpenId: string }[]
  consent?: boolean
}

interface SignInBody extends Credentials {
  userType: 'Doctor'
  systemVersion: string
  deviceModel: string
  trackingId: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/user/login': MinorWrite<SignInBody, { data?: UserInfo; token?: string }>
    '/physician/updateActiveTime': MinorWrite
    '/user/logout': MinorWrite<{ token: string }, object>
    '/user/changePlatformRole': Write<{ platformRole: PlatformRole }>
    '/user/current-get': Call<object, { data?: UserInfo; currentPlatformRole?: PlatformRole }>
  }
}

export const roleOf = (user?: Partial<UserInfo>): UserRole => user?.role || 'Doctor'

/** Whether the user is a nurse, by the account or by the certification. */
export const isNurse = (user?: Partial<UserInfo>) =>
  user?.role === 'Nurse' || user?.physician?.role === 'Nurse'

/** Whether the user may sign the agreements on receiving patients, which are for certified doctors. */
export const maySign = (user?: Partial<UserInfo>) =>
  !!user?.physician?.isAudited && roleOf(user) === 'Doctor' && !isNurse(user)

/** Whether the user is a pharmacist or dispenser, who works from the prescription list instead of the tabs. */
export const worksInPharmacy = (user?: Partial<UserInfo>) => ['Pharmacist', 'Dispense'].includes(roleOf(user))

/** Whether a doctor has never submitted a certification, nor had one approved; false without a record. */
export const getUserStatus = (physician?: Physician) =>
  !!physician && !physician.isAudited && physician.tempStatus == null

export type CertificationState = 'uncertified' | 'waiting' | 'refused' | 'certified'

/**
 * The state of a doctor's certification. A doctor who was approved once stays certified while a change is being
 * audited.
 */
export function certificationStateOf(physician?: Physician): CertificationState {
  if (!physician || getUserStatus(physician)) return 'uncertified'
  if (physician.isAudited) return 'certified'
  return physician.tempStatus === 'Refused' ? 'refused' : 'waiting'
}
