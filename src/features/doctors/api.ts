import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { Physician, UserInfo, UserRole } from '@/common/user'

/** What a user can certify as: a doctor or a nurse. */
export type Identity = 'Doctor' | 'Nurse'

/** A hospital. One typed by hand has no id. */
export interface CareSite {
  id: string | null
  orgName: string
}

export interface CertificatePictures {
  idCardImg: string[]
  qualificationImg: string[]
  licenseImg: string[]
  titleCertificateImg: string[]
}

/** The doctor's record, as the older certification pages load and save it through `/physician/*`. */
export interface OlderRecord extends Omit<Physician, 'auditStatus'> {
  phoneNo?: string
  /** The whole phone number. In `phoneNo` the server hides a part of it. */
  phoneNoOrg?: string
  auditStatus?: 'Submit' | 'Approved' | 'Rejected'
  auditResultMsg?: string
}

/** The activity in which doctors earn points for inviting colleagues. */
export interface InvitationActivityConfig {
  isShow?: boolean
  /** The text on the business card for colleagues while the activity runs. */
  showContent?: string
  firstRulePagePic?: string
  secondRulePagePic?: string
}

/** A doctor as the search finds them. `id` is the doctor record's, not the user's. */
export interface FoundDoctor extends Physician {
  id: string
  userId: string
  user?: { headPic?: string }
  /** Whether the doctor takes online inquiries. */
  serviceStatus?: boolean
}

/** Which doctors or nurses a search lists. */
export interface DoctorFilter {
  keyword?: string
  role?: UserRole
  status?: 'Enable'
  auditStatus?: 'Audited'
  teamId?: string
  notContainSelf?: boolean
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/physician/list': PagedCall<DoctorFilter, FoundDoctor>
    /** Loads a certification: the approved one with the type `My`, the latest submission with `Submit`. */
    '/physicianTemp/myCertification': Call<{ type: string }, { data?: UserInfo }>
    /** Submits a certification. The reply has `data` null if the submission changes nothing. */
    '/physicianTemp/certification': Write<{ model: Physician }, { data?: UserInfo | null }>
    /** Revokes a submitted certification. Fails with -300 if it was approved meanwhile, with -400 if it was refused. */
    '/physicianTemp/certificationCancel': Write<{ id: string }>
    '/careSite/list': PagedCall<{ orgName: string }, CareSite>
    '/physician/get': Call<{ id: string }, { data?: OlderRecord }>
    '/physician/add': Create<{ model: OlderRecord }>
    '/physician/update': Write<{ model: OlderRecord }>
    '/physician/updateIntro': Write<{ model: { id: string; intro: string } }>
    '/physician/updateSpecialty': Write<{ model: { id: string; specialty: string } }>
    '/qrCode/generatorActivityQrCode': Call<{ width: number; height: number }, { data?: string }>
    '/activity/getConfig': Call<object, { data?: InvitationActivityConfig }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The hospital that a certification form hands to the hospital search, and the chosen one on its way back. */
    selectHospital: CareSite
  }
}
