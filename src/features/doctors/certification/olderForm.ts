import type { Fault } from '@/runtime/fault'
import type { CertificatePictures, OlderRecord } from '../api'
import { profileFormOf, recordFieldsOf, type ProfileForm } from './profileForm'

/** What the older certification page asks for. */
export interface OlderForm extends ProfileForm {
  role: OlderRecord['role']
  phoneNo: string
  intro: string
  specialty: string
}

export const PICTURE_SECTIONS = [
  { list: 'idCardImg', title: '身份证信息', upload: '上传身份证的正/反面电子照' },
  { list: 'qualificationImg', title: '资格证信息', upload: '上传资格证电子照' },
  { list: 'licenseImg', title: '执业证信息', upload: '上传执业证电子照' },
  { list: 'titleCertificateImg', title: '职称证信息', upload: '上传职称证电子照' },
] satisfies { list: keyof CertificatePictures; title: string; upload: string }[]

export const PROFILE_TEXTS = { intro: '医生简介', specialty: '擅长领域' }
export type ProfileText = keyof typeof PROFILE_TEXTS

export const olderFormOf = (record: OlderRecord): OlderForm => ({
  ...profileFormOf(record),
  role: record.role,
  phoneNo: record.phoneNoOrg ?? '',
  intro: record.intro ?? '',
  specialty: record.specialty ?? '',
})

const CHECKS: [field: keyof OlderForm, passes: (form: OlderForm) => unknown, text: string][] = [
  ['role', (form) => form.role, '请选择您的角色'],
  ['name', (form) => form.name.trim(), '名字不能为空'],
  ['hospital', (form) => form.hospital.orgName, '请选择医院'],
  ['department', (form) => form.department.value, '请选择科室'],
  ['headImg', (form) => form.headImg, '请上传头像'],
  ['idCardImg', (form) => form.idCardImg.length, '请上传身份证图片'],
]

export function olderFormProblem(form: OlderForm): Fault | undefined {
  const [field, , text] = CHECKS.find(([, passes]) => !passes(form)) ?? []
  return field && text ? { field, text } : undefined
}

/** The record to save for the older certification page. If the doctor's record was refused, this submits it again. */
export const olderRecordOf = (form: OlderForm, loaded?: OlderRecord): OlderRecord => ({
  ...recordFieldsOf(form),
  ...(loaded?.auditStatus === 'Rejected' && { auditStatus: 'Submit' }),
})
