import type { Physician } from '@/common/user'
import type { Fault } from '@/runtime/fault'
import type { CertificatePictures, Identity } from '../api'
import { FORM_VARIANTS } from './certificates'
import { codedNameOf } from './choices'
import { profileFormOf, recordFieldsOf, type ProfileForm } from './profileForm'

/**
 * The role under which the user certifies. The user can choose it before the first approval; afterwards the role in the
 * record applies.
 */
const certifiedRole = (record: Physician, userType?: Identity) =>
  record.isAudited ? record.role || userType : userType || record.role

/**
 * Whether the user gets the certification form for doctors or the one for nurses. Everybody who is not a doctor gets
 * the nurse's.
 */
export const identityOf = (record: Physician, userType?: Identity): Identity =>
  userType === 'Doctor' || certifiedRole(record, userType) === 'Doctor' ? 'Doctor' : 'Nurse'

/** Whether the chosen title is one that a doctor, or a nurse, can have. */
export const hasTitleOf = (identity: Identity, { position }: ProfileForm) =>
  FORM_VARIANTS[identity].titleCodes.includes(position.value)

export function certificationFormOf(record: Physician, identity: Identity): ProfileForm {
  const form = profileFormOf(record)
  // The server files a hospital typed by hand with its name as its id.
  if (!form.hospital.id || form.hospital.id === form.hospital.orgName) form.hospital.id = ''
  if (!hasTitleOf(identity, form)) form.position = codedNameOf()
  return form
}

export const submissionOf = (record: Physician, form: ProfileForm, userType?: Identity): Physician => ({
  ...record,
  ...recordFieldsOf(form),
  role: certifiedRole(record, userType),
})

/**
 * A certificate's pictures after one was added or removed. A picture's position says which page it is, so gaps stay.
 */
export const withSlot = (list: string[], slot: number, address: string) =>
  Array.from({ length: Math.max(list.length, slot + 1) }, (_, at) =>
    at === slot ? address : (list[at] ?? ''),
  )

/** Whether the form has all pictures of at least one certificate, which is enough. */
export const hasDocuments = (form: CertificatePictures, identity: Identity) =>
  FORM_VARIANTS[identity].certificates.some(({ list, pages }) => pages.every((_, slot) => form[list][slot]))

interface Check extends Fault {
  passes: (form: ProfileForm, identity: Identity) => unknown
  /** Whether the fault is told only on submitting. The button does not turn grey for it. */
  late?: true
}

const CHECKS: Check[] = [
  { passes: (form) => form.name.trim(), field: 'name', text: '名字不能为空' },
  { passes: (form) => form.hospital.orgName, field: 'hospital', text: '请选择医院' },
  { passes: (form) => form.department.value, field: 'department', text: '请选择科室' },
  { passes: (form) => form.position.label, field: 'position', text: '请选择职称' },
  { passes: (form) => form.headImg, field: 'headImg', text: '请上传备案证件照' },
  { passes: (form) => form.idCardImg.length === 2, field: 'idCardImg', text: '请完善身份证图片' },
  {
    passes: (form) => form.idCardImg.every(Boolean),
    field: 'idCardImg',
    text: '请完善身份证图片',
    late: true,
  },
  { passes: hasDocuments, field: 'documents', text: '请至少上传一个资料' },
]

/** Why the form cannot be submitted yet, if it cannot. */
export const certificationProblem = (form: ProfileForm, identity: Identity): Fault | undefined =>
  CHECKS.find(({ passes }) => !passes(form, identity))

export const looksComplete = (form: ProfileForm, identity: Identity) =>
  CHECKS.every(({ passes, late }) => late || passes(form, identity))
