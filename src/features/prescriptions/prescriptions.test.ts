import { expect, test } from 'vitest'
import type { UserRole } from '@/common/user'
import type { PrescriptionStatus } from './api'
import { changedLine, dosageText, prescriptionFault, quantityOf, type DrugLine } from './drugLines'
import { recordFault, startingRecord } from './outpatientRecord'
import { cardRows, stateForReviewer, viewOf } from './review'

const line = (rest: Partial<DrugLine>) => ({
  drugId: 'd',
  drugFrequency: '每日',
  drugSingleDose: 1,
  ...rest,
})

test.each([
  [2, '3', 7, 24, 2],
  [0.1, '3', 10, 1, 3],
  [1.1, '1', 100, 10, 11],
  [0.5, '2', 5, 0, 5],
  [1.01, '1', 30, 30, 2],
  [1, '0.5', 7, 1, 4],
  [3, '0', 7, 1, 9],
])(
  '%d × %s a day × %d days in packages of %d is %d',
  (drugSingleDose, drugFrequencyValue, useDays, minPackageQty, quantity) => {
    const before = line({ drugSingleDose, drugFrequencyValue, minPackageQty, drugQuantity: 9 })
    expect(quantityOf(changedLine(before, { useDays }))).toBe(quantity)
    expect(quantityOf(changedLine(before, { drugRemark: '饭后' }))).toBe(9)
  },
)

test('a quantity stays while dose or days are no number', () => {
  const before = line({ drugFrequencyValue: '3', useDays: 7, drugQuantity: 21 })
  expect(quantityOf(changedLine(before, { useDays: '7-10' }))).toBe(21)
  expect(quantityOf(changedLine(before, { drugSingleDose: '1/2' }))).toBe(21)
})

test('a dosage in words has the route and what the doctor has added', () => {
  const capsule = line({ drugGeneralName: '洛哌丁胺', drugDoseUnit: '粒', useDays: 3, drugQuantity: 1 })
  const given = { ...capsule, drugPackageUnit: '盒', drugDeliveryRoute: '口服', drugRemark: '首剂两粒' }
  expect(dosageText([given, capsule])).toBe(
    '洛哌丁胺每次1粒，每日，3天，共1盒，口服，首剂两粒；洛哌丁胺每次1粒，每日，3天，共1',
  )
})

test('a prescription is checked drug by drug, each number by name', () => {
  const full = line({ useDays: 7, drugQuantity: 1 })
  const faultOf = (change: object) => prescriptionFault(['肺癌'], [{ ...full, ...change }])
  expect(prescriptionFault([], [])?.text).toBe('请先选择诊断')
  expect(faultOf({})).toBeUndefined()
  expect(faultOf({ drugFrequency: '', drugSingleDose: 0 })?.text).toBe('请先选择用药频率')
  expect(faultOf({ drugSingleDose: 0 })?.text).toBe('单次剂量必须大于0')
  expect(faultOf({ drugSingleDose: '0.0625' })?.text).toBe('单次剂量最多2位小数')
  expect(faultOf({ useDays: '7-10' })).toEqual({ field: 'useDays d', text: '用药天数请只填一个数字' })
  expect(faultOf({ drugQuantity: '' })?.text).toBe('开药量必须大于0')
})

test.each<[UserRole, boolean, PrescriptionStatus, string | undefined, string]>([
  ['Doctor', true, 'Init', undefined, 'form'],
  ['Doctor', true, 'Submit', undefined, 'readOnly'],
  ['Doctor', true, 'Dispensed', 'sheet', 'picture'],
  ['Doctor', true, 'DispenseReject', 'sheet', 'form'],
  ['Doctor', false, 'AuditReject', 'sheet', 'readOnly'],
  ['Nurse', false, 'Submit', 'sheet', 'readOnly'],
  ['Pharmacist', false, 'Submit', undefined, 'readOnly'],
  ['Dispense', false, 'AuditReject', 'sheet', 'picture'],
])('%s (may prescribe: %s) sees %s with picture %s as %s', (role, mayPrescribe, status, posterUrl, view) => {
  expect(viewOf(role, mayPrescribe, { id: 'p', status, posterUrl })).toBe(view)
})

test.each<[UserRole, PrescriptionStatus, string, string]>([
  ['Pharmacist', 'DispenseReject', '已通过', '初审药师：'],
  ['Pharmacist', 'Dispensed', '已拒绝', ''],
  ['Dispense', 'Submit', '未知', ''],
  ['Dispense', 'AuditPass', '待审核', ''],
  ['Dispense', 'DispenseReject', '已拒绝', '初审药师：复审药师：拒绝原因：'],
  ['Nurse', 'DispensedSign', '已通过', '初审药师：'],
])('the card of a %s for %s', (role, status, text, reviewRows) => {
  expect(stateForReviewer(role, { id: 'p', status }).text).toBe(text)
  expect(
    cardRows(role, { id: 'p', status })
      .slice(3)
      .map(({ label }) => label)
      .join(''),
  ).toBe(reviewRows)
})

test('the outpatient record starts from the order, and is checked from the top', () => {
  expect(startingRecord({ diseaseDescription: '咳嗽', extData: '{' }).chiefComplaint).toBe('咳嗽')
  const known = {
    chiefComplaint: '皮疹',
    presentHistory: '旧',
    diagnosisIds: ['a'],
    diagnosisNames: ['肺癌'],
  }
  const record = startingRecord({ extData: JSON.stringify(known) })
  expect(record.diagnoses).toEqual([{ id: 'a', name: '肺癌' }])
  expect(recordFault(record)?.text).toBe('请输入既往史')
  const allergicHistory = '青霉素、'.repeat(100)
  expect(startingRecord({ extData: JSON.stringify({ allergicHistory }) })).toMatchObject({ allergicHistory })
  const histories = {
    pastHistory: '无',
    allergicHistory: '无',
    pastMedicalHistory: '无',
  }
  expect(recordFault({ ...record, ...histories, diagnoses: [] })?.text).toBe('请先添加诊断')
})
