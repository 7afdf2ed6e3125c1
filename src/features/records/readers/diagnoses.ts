import { groupBy } from '@/common/grouping'
import type { PatientMedicalRecord } from '../api'
import type { HostRole } from '../host'
import { childrenOf, fieldText, readTree } from '../tree'

export interface Diagnosis {
  record: PatientMedicalRecord
  title: string
  type: string
}

function diagnosesOf(record: PatientMedicalRecord, role: HostRole): Diagnosis[] {
  const nodes = readTree(record).flatMap(childrenOf).flatMap(childrenOf)
  // The case file starts with every record chosen, so even an unreadable one needs a row to be unticked.
  if (!nodes.length && role === 'caseFile') return [{ record, title: '', type: '' }]
  return nodes.map((node) => ({
    record,
    title: fieldText(node, '疾病名称'),
    type: fieldText(node, '诊断类型'),
  }))
}

/** The diagnoses by record date, in the order of the records. */
export const diagnosisDays = (records: PatientMedicalRecord[], role: HostRole) =>
  groupBy(
    records.flatMap((record) => diagnosesOf(record, role)),
    ({ record }) => record.diagnosisTime ?? '',
  )
