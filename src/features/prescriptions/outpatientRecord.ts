import { parseJson } from '@/common/json'
import type { DataOf } from '@/common/server/endpoints'
import { write } from '@/common/server/write'
import type { Fault } from '@/runtime/fault'
import { END_INQUIRY } from '@/store/signing/answer'
import { readOrder } from '@/store/signing/sending'
import type { MedicalAdvice, PickedDiagnosis } from './api'
import { diagnosesOf, diagnosesText, diagnosisLists } from './diagnoses'

/** The parts of the outpatient record, in the order of the form. All but the diagnoses are texts. */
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

export const RECORD_NAMES = Object.fromEntries(
  RECORD_PARTS.map(({ field = 'diagnoses', name }) => [field, name]),
)

const FIELDS = RECORD_PARTS.flatMap(({ field }) => field ?? [])

/** The outpatient record to start from: as last saved, or else with the patient's own description. */
export function startingRecord(order: Partial<DataOf<'/trade/get'>> = {}): OutpatientRecord {
  const known: MedicalAdvice = {
    ...(parseJson<MedicalAdvice>(order.extData) ?? { chiefComplaint: order.diseaseDescription }),
    ...order.physicianMedicalAdvice,
  }
  const texts = Object.fromEntries(FIELDS.map((field) => [field, known[field] ?? ''])) as Record<
    RecordField,
    string
  >
  return { ...texts, diagnoses: diagnosesOf(known) }
}

const gapsIn = (record: OutpatientRecord) =>
  RECORD_PARTS.filter(({ field }) => !(field ? record[field].trim() : record.diagnoses.length))

/** The message for a doctor who leaves the outpatient record before it is complete. */
export function unfinishedText(record: OutpatientRecord) {
  const gaps = gapsIn(record).map(({ name }) => name)
  return gaps.length ? `还未填写${gaps.join('、')}，内容已保留在本机` : undefined
}

/** The first empty part of an outpatient record, with the text that asks for it. */
export function recordFault(record: OutpatientRecord): Fault | undefined {
  const [empty] = gapsIn(record)
  return empty && { field: empty.name, text: empty.field ? `请输入${empty.name}` : '请先添加诊断' }
}

/** The chat's path, to which the signing service sends a doctor who signs outside the app. */
export const CHAT_PATH = '/pages/inquiry/index'

function send(tradeId: string, medicalAdvice: MedicalAdvice, from: { source?: string; sendType?: string }) {
  const body = { tradeId, medicalAdvice, callBackUrl: CHAT_PATH, navigateBackDelta: END_INQUIRY, ...from }
  return write('/trade/updateDocAdvice', body, { showLoading: true })
}

export const saveRecord = (tradeId: string, { diagnoses, ...texts }: OutpatientRecord, source?: string) =>
  send(tradeId, { ...texts, ...diagnosisLists(diagnoses) }, { source })

/**
 * Asks the server to start the signing of an outpatient record that is already saved. The call saves the record again,
 * so its current texts are read first and sent back unchanged.
 */
export async function endWithRecord(tradeId: string, sendType: string) {
  const order = await readOrder(tradeId, { showLoading: true })
  if (!order.success || !order.data) return undefined
  const { physicianMedicalAdvice: stored = {}, prescription } = order.data
  const names = [...FIELDS, 'diagnosisIds', 'diagnosisNames'] as const
  const reply = await send(tradeId, Object.fromEntries(names.map((name) => [name, stored[name]])), {
    sendType,
  })
  return reply.success ? { ...reply.data, prescriptionId: prescription?.id, tradeId, sendType } : undefined
}

/**
 * Copies the prescription's diagnoses into the outpatient record. Pass an order that was read just now, since the call
 * saves the whole record again. False if the save failed.
 */
export async function keepRecordInStep(
  order: NonNullable<DataOf<'/trade/get'>>,
  diagnoses: PickedDiagnosis[],
) {
  const record = startingRecord(order)
  if (recordFault({ ...record, diagnoses }) || diagnosesText(record.diagnoses) === diagnosesText(diagnoses))
    return true
  return (await saveRecord(order.id, { ...record, diagnoses })).success
}
