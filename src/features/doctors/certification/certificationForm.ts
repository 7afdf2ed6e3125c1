import type { Physician } from '@/common/user'
import type { Fault } from '@/runtime/fault'
import type { CertificatePictures, Identity } from '../api'
import { VARIANTS } from './certificates'
import { choiceOf } from './choices'
import { profileFormOf, recordFieldsOf, type ProfileForm } from './profileForm'

/** The role for the form. Before the first approval the doctor can choose it; afterwards the record's role applies. */
const certifiedRole = (record: Physician, userType?: Identity) =>
  record.isAudited ? record.role || userType : userType || record.role

/** The form to fill in. Everybody who is not a doctor gets the nurse's. */
export const identityOf = (record: Physician, userType?: Identity): Identity =>
  userType === 'Doctor' || certifiedRole(record, userType) === 'Doctor' ? 'Doctor' : 'Nurse'

export const hasTitleOf = (identity: Identity, { position }: ProfileForm) =>
  VARIANTS[identity].titleCodes.includes(position.value)

export function certificationFormOf(record: Physician, identity: Identity): ProfileForm {
  const form = profileFormOf(record)
  // The server files a hospital typed by hand with its name as its id.
  if (!form.hospital.id || form.hospital.id === form.hospital.orgName) form.hospital.id = ''
  if (!hasTitleOf(identity, form)) form.position = choiceOf()
  return form
}

export const submissionOf = (record: Physician, form: ProfileForm, userType?: Identity): Physician => ({
  ...record,
  ...recordFieldsOf(form),
  role: certifiedRole(record, userType),
})

/** The list with one slot filled or emptied. A slot's position says which page it is, so gaps stay. */
export const withSlot = (list: string[], slot: number, address: string) =>
  Array.from({ length: Math.max(list.length, slot + 1) }, (_, at) =>
    at === slot ? address : (list[at] ?? ''),
  )

/** The documents rule: one whole certificate is enough. */
export const hasDocuments = (form: CertificatePictures, identity: Identity) =>
  VARIANTS[identity].certificates.some(({ list, pages }) => pages.every((_, slot) => form[list][slot]))

interface Check extends Fault {
  passes: (form: ProfileForm, identity: Identity) => unknown
  /** Found only on submitting; the button does not grey for it. */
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
