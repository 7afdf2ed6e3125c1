import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { linkTo } from '@/urls/links'
import type { AeRecord, AeSource } from './api'

/** A patient's adverse events, newest first; undefined when the server refuses. */
export async function loadAdverseEvents(patientId: string) {
  const body = { page: 1, size: 500, query: { patientId }, sort: { start_date: 'DESC' } } as const
  return rowsOf(await request('/aeRecord/page', body))
}

export const aeDay = ({ occurrenceTime, startDate = '' }: AeRecord) =>
  (occurrenceTime || startDate).slice(0, 10) || '日期未识别'

/** Whether an event is serious (SAE), or life-threatening by its grade. */
export const isGrave = ({ isSae, ctcaeLevelInt = 0 }: AeRecord) => !!isSae || ctcaeLevelInt >= 4

export const yesOrNo = (answer: boolean | null | undefined) => (answer ? '是' : '否')

/** The answers about an adverse event, as the lines of name and value that `FactLines` draws. */
export const aeFacts = (event: AeRecord) => [
  { name: '是否SAE', value: yesOrNo(event.isSae) },
  ...(event.isSae ? [{ name: 'SAE编码', value: event.saeCodeDesc }] : []),
  { name: '是否药物相关', value: yesOrNo(event.isDrugRelate) },
  ...(event.isDrugRelate ? [{ name: '用药研究处置方式', value: event.drugRelateCodeDesc }] : []),
  ...(event.aeOutcomeDesc ? [{ name: '不良事件转归', value: event.aeOutcomeDesc }] : []),
]

const SOURCE_ADDRESSES: Partial<Record<string, (event: AeRecord) => string | undefined>> = {
  ChatRecord: ({ teamId, patientId, fromId }) =>
    linkTo('pages/inquiry/index', { team_id: teamId, patient_id: patientId, lastId: fromId }),
  EarlyWarning: ({ patientMedicalRecordId: id }) => id && linkTo('pages/patient/recorddetail/detail', { id }),
  SymptomFeedback: ({ fromId }) => linkTo('pages/management-plan/scale-record-detail', { id: fromId }),
} satisfies Record<AeSource, (event: AeRecord) => string | undefined>

/** The address of the chat message, lab record or form in which an adverse event was noticed. */
export const aeSourceAddress = (event: AeRecord) =>
  event.fromId ? SOURCE_ADDRESSES[event.type ?? '']?.(event) : undefined
