import type { Fault } from '@/runtime/fault'
import type { ReportDraft } from '../api'

export type ReportTextField = Exclude<keyof ReportDraft, 'tradeId' | 'patientIsJoin'>

export interface ReportItem {
  field: ReportTextField
  title: string
  /** The name by which messages ask for this text, if it differs from the title. */
  name?: string
}

export const CASE_ITEMS: ReportItem[] = [
  { field: 'presentIllness', title: '现病史' },
  { field: 'treatmentProcess', title: '既往史' },
  { field: 'inspection', title: '检查检验' },
  { field: 'diagnosis', title: '当前诊断' },
  { field: 'treatmentPlan', title: '当前治疗方案' },
]

export const SUMMARY_ITEMS: ReportItem[] = [
  { field: 'consultationDiagnosis', title: '会诊诊断总结' },
  { field: 'consultationTreatmentPlan', title: '会诊治疗方案总结' },
]

export const OPINION_ITEM: ReportItem = {
  field: 'consultationOpinion',
  title: '请填写您的会诊意见',
  name: '您的会诊意见',
}

/** The ten fields of a consultation report that a save sends, with their texts trimmed. */
export function draftOf(report: Partial<ReportDraft>, tradeId: string): ReportDraft {
  const text = (field: ReportTextField) => report[field]?.trim() ?? ''
  return {
    presentIllness: text('presentIllness'),
    treatmentProcess: text('treatmentProcess'),
    inspection: text('inspection'),
    diagnosis: text('diagnosis'),
    treatmentPlan: text('treatmentPlan'),
    consultationDiagnosis: text('consultationDiagnosis'),
    consultationTreatmentPlan: text('consultationTreatmentPlan'),
    tradeId: report.tradeId || tradeId,
    consultationOpinion: text('consultationOpinion'),
    patientIsJoin: report.patientIsJoin ?? false,
  }
}

/** The names of the fields of a consultation report, for a question when two doctors have changed the same one. */
export const REPORT_NAMES = {
  ...Object.fromEntries([...CASE_ITEMS, ...SUMMARY_ITEMS].map(({ field, title }) => [field, title])),
  patientIsJoin: '患者及其家属是否参加',
}

export const opinionFault = ({ consultationOpinion }: ReportDraft): Fault | undefined =>
  consultationOpinion.trim() ? undefined : { field: OPINION_ITEM.field, text: OPINION_ITEM.title }

/**
 * The first empty text of a consultation report. All seven are needed before the report's file is made, since the file
 * can't be changed later.
 */
export const firstMissingText = (draft: ReportDraft) =>
  [...CASE_ITEMS, ...SUMMARY_ITEMS].find(({ field }) => !draft[field].trim())?.field
