import { groupBy } from '@/common/grouping'
import type { PatientMedicalRecord } from '../api'
import { childrenOf, dayText, fieldText, readTree } from '../tree'

export interface Diagnosis {
  record: PatientMedicalRecord
  title: string
  type: string
}

/** The diagnoses of a record. A record without any gives one with empty texts. */
function diagnosesOf(record: PatientMedicalRecord): Diagnosis[] {
  const nodes = readTree(record).flatMap(childrenOf).flatMap(childrenOf)
  if (!nodes.length) return [{ record, title: '', type: '' }]
  return nodes.map((node) => ({
    record,
    title: fieldText(node, '疾病名称'),
    type: fieldText(node, '诊断类型'),
  }))
}

/** The diagnoses under their day headings, in the order of the records. */
export const diagnosisDays = (records: PatientMedicalRecord[]) =>
  groupBy(records.flatMap(diagnosesOf), ({ record }) => dayText(record))
