import { expect, test } from 'vitest'
import type { PatientProfile } from '@/features/patients/api'
import { basicSections } from './basicSections'

test.each<[Partial<PatientProfile>, string, string | undefined]>([
  [{ relationship: '本人' }, '就诊人身份', '本人'],
  [{ relationship: '父亲' }, '就诊人身份', '就诊人父亲'],
  [{}, '联系人身份', '未知'],
  [{ emergencyContactRelationship: '' }, '联系人身份', '就诊人本人'],
  [{ emergencyContactRelationship: '', phoneNo: '13600000001' }, '联系电话', '13600000001'],
  [{ emergencyContactNumber: '13712345678' }, '联系电话', '137****678'],
  [{ emergencyContactNumber: '057112345678' }, '联系电话', '057112345678'],
  [{ cityName: '杭州市' }, '常住地', ' 杭州市 '],
  [{ isKnowPatient: false }, '患者本人是否知晓病情', '不知晓'],
  [{}, '患者本人是否知晓病情', '未填写'],
  [{ job: 'Pilot' }, '职业', '未填写'],
  [{ medicalPaymentType: '新型农村合作医疗', medicalCard: '1' }, '医保卡号', '1'],
  [{ medicalPaymentType: '全自费', medicalCard: '1' }, '医保卡号', undefined],
])('%o gives %s: %s', (fields, label, value) => {
  const rows = basicSections({ id: 'p', ...fields }).flatMap((section) => section.rows)
  expect(rows.find((row) => row.label === label)?.value).toBe(value)
})
