import type { ParseNode, PatientMedicalRecord, RecordKind } from '@/features/records/api'
import { dateText, daysAgo, timeText } from '../dates'

export interface StoredRecord extends PatientMedicalRecord {
  patientId: string
  patientMedicalType: RecordKind
  /** The id of the raw record (the picture) that this record was entered from. */
  medicalRawId?: string
}

/** A seeded medical record that has no patient yet. */
export type Draft = Omit<StoredRecord, 'id' | 'patientId'> & { id?: string }

export const templateId = (name: string | undefined) => `template-${name}`

/** Makes a medical record of so many days ago, whose template is named like its root node. */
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

/** Gives records their patient, and to those without an id one such as `patient-lung-Inspect-3`. */
export const recordsOf = (patientId: string, drafts: Draft[]): StoredRecord[] =>
  drafts.map((record, index) => ({
    id: `${patientId}-${record.patientMedicalType}-${index + 1}`,
    patientId,
    ...record,
  }))
