import type { DataOf } from '@/common/endpoints'
import { parseJson } from '@/common/json'
import type { PickedDiagnosis } from '@/store/signing/answer'
import type { MedicalAdvice } from './api'
import { diagnosesOf } from './diagnoses'

export const TEXT_LIMIT = 200

/** In the order of the form. The diagnoses are the one part that is not a text. */
export const RECORD_PARTS = [
  { name: '主诉', field: 'chiefComplaint' },
  { name: '现病史', field: 'presentHistory' },
  { name: '既往史', field: 'pastHistory' },
  { name: '过敏史', field: 'allergicHistory' },
  { name: '家族史', field: 'pastMedicalHistory' },
  { name: '诊断', field: undefined },
  { name: '治疗意见', field: 'dispose' },
] as const

export type RecordField = NonNullable<(typeof RECORD_PARTS)[number]['field']>
export type OutpatientRecord = Record<RecordField, string> & { diagnoses: PickedDiagnosis[] }

const FIELDS = RECORD_PARTS.flatMap(({ field }) => field ?? [])

/** What the order already knows: the record as it was last saved, else the patient's own description. */
export function startingRecord(order: Partial<DataOf<'/trade/get'>> = {}): OutpatientRecord {
  const known: MedicalAdvice = {
    ...(parseJson<MedicalAdvice>(order.extData) ?? { chiefComplaint: order.diseaseDescription }),
    ...order.physicianMedicalAdvice,
  }
  const textOf = (field: RecordField) => (known[field] ?? '').slice(0, TEXT_LIMIT)
  const texts = Object.fromEntries(FIELDS.map((field) => [field, textOf(field)])) as Record<
    RecordField,
    string
  >
  return { ...texts, diagnoses: diagnosesOf(known) }
}

/** The message for the first part that is empty. */
export function recordFault(record: OutpatientRecord) {
  const empty = RECORD_PARTS.find(({ field }) => !(field ? record[field].trim() : record.diagnoses.length))
  return empty && (empty.field ? `请输入${empty.name}` : '请先添加诊断')
}
