import type { ParseNode, PatientMedicalRecord, RecordKind } from '@/features/records/api'
import { dateText, daysAgo, timeText } from '../dates'

export interface StoredRecord extends PatientMedicalRecord {
  patientId: string
  patientMedicalType: RecordKind
  /** The upload that it was made from. */
  medicalRawId?: string
}

/** A record that has no patient yet. */
export type Draft = Omit<StoredRecord, 'id' | 'patientId'> & { id?: string }

export const templateId = (name: string | undefined) => `template-${name}`

/** A record of so many days ago, whose template is named like its root node. */
export function draft(kind: RecordKind, days: number, root: ParseNode, rest: Partial<Draft> = {}): Draft {
  return {
    patientMedicalType: kind,
    diagnosisTime: dateText(daysAgo(days)),
    createTime: timeText(daysAgo(days, '16:30')),
    createType: 'Manual',
    parseResult: JSON.stringify([root]),
    parseTemplateId: templateId(root.title),
    parseTemplateName: root.title,
    isExportForMeeting: true,
    ...rest,
  }
}

/** Gives the drafts their patient, and to those without an id one such as `patient-lung-Inspect-3`. */
export const recordsOf = (patientId: string, drafts: Draft[]): StoredRecord[] =>
  drafts.map((record, index) => ({
    id: `${patientId}-${record.patientMedicalType}-${index + 1}`,
    patientId,
    ...record,
  }))
