import type { Call, Note, Write } from './server/endpoints'

export type UserRole = 'Doctor' | 'Nurse' | 'Pharmacist' | 'Dispense'

/** The doctor's platform or the data manager's workspace. */
export type PlatformRole = 'PatientManage' | 'DataManage'

/** A doctor's identity and certification. */
export interface Physician {
  id?: string
  name?: string
  role?: UserRole
  /** Equals `careSiteName` for a hospital that was typed by hand. */
  careSiteId?: string | null
  careSiteName?: string
  departmentId?: string
  departmentName?: string
  positionId?: string
  positionName?: string
  headImg?: string
  /** Front, then back. */
  idCardImg?: string[]
  licenseImg?: string[]
  qualificationImg?: string[]
  titleCertificateImg?: string[]
  intro?: string
  specialty?: string
  /** A certification was approved once. */
  isAudited?: boolean
  /** `Audited` for a certified doctor. */
  auditStatus?: string
  /** State of the latest submission; absent when none was ever made. */
  tempStatus?: 'Wait' | 'Refused' | 'Approval'
  tempAuditRemark?: string
  platformRoleObj?: PlatformRole[]
  isRecorded?: boolean
  /** `Complete` when the doctor is filed and may prescribe. */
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
  /** Asks for the practice agreement after sign-in. */
  isHomepageBullet?: boolean
  showBulletBox?: boolean
  /** Lights the dots of the home and "my" tabs. */
  showHpoct?: boolean
  /** The doctor was invited to an MDT clinic and has not set it up. */
  showPersonalReceptionArea?: boolean
  inquiryTeamId?: string
  weatherInMdtTeam?: boolean
  esignStatus?: boolean
  /** The doctor's fee in an MDT clinic. */
  receptionAmountYuan?: number
  /** MDT orders: all, those to serve and those in service. */
  totalCount?: number
  toBeServeredTotalCount?: number
  inServerTotalCount?: number
  /** MDT orders and personal inquiries together. */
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
  /** A record without a role is a doctor's. */
  role?: UserRole
  isTest?: boolean
  physician?: Physician
  userReception?: UserReception
  physicianWhiteList?: boolean
  firstPharmacist?: boolean
  isEnabledFollowup?: boolean
  isPatientManagerAdminUser?: boolean
  /** Further settings, as a record or as JSON text. */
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
    '/user/login': Note<SignInBody, { data?: UserInfo; token?: string }>
    '/physician/updateActiveTime': Note
    '/user/logout': Note<{ token: string }, object>
    '/user/changePlatformRole': Write<{ platformRole: PlatformRole }>
    '/user/current-get': Call<object, { data?: UserInfo; currentPlatformRole?: PlatformRole }>
  }
}

export const roleOf = (user?: Partial<UserInfo>): UserRole => user?.role || 'Doctor'

/** The agreements on receiving patients are for certified doctors. */
export const maySign = (user?: Partial<UserInfo>) =>
  !!user?.physician?.isAudited && roleOf(user) === 'Doctor' && user.physician.role !== 'Nurse'

/** Pharmacists and dispensers work from the prescription list instead of the tabs. */
export const worksInPharmacy = (user?: Partial<UserInfo>) => ['Pharmacist', 'Dispense'].includes(roleOf(user))

/** True for a record that was never approved and never submitted; false without a record. */
export const getUserStatus = (physician?: Physician) =>
  !!physician && !physician.isAudited && physician.tempStatus == null

export type Certification = 'uncertified' | 'waiting' | 'refused' | 'certified'

/**
 * The state of a doctor's certification. A doctor who was approved once stays certified while a change is being
 * audited.
 */
export function certificationStateOf(physician?: Physician): Certification {
  if (!physician || getUserStatus(physician)) return 'uncertified'
  if (physician.isAudited) return 'certified'
  return physician.tempStatus === 'Refused' ? 'refused' : 'waiting'
}
