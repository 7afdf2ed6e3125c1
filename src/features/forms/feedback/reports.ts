import { formatDate } from '@/common/dates'
import { idsOf, rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { FormRecord } from '../api'

/** When the patient filled in the report. */
export const reportedAt = ({ completionTime, createTimestamp }: FormRecord) =>
  completionTime || createTimestamp

/** Whether a doctor has still to answer or ignore the symptom report. */
export const isPending = ({ reply, physicianProcStatus }: FormRecord) =>
  !reply && physicianProcStatus !== 'Ignore'

/** The patient's latest valid report of the same symptoms, if one came after this report. */
export function newerReport(report: FormRecord, others: readonly FormRecord[]) {
  const momentOf = (each: FormRecord) => formatDate(reportedAt(each), 'YYYY-MM-DD HH:mm:ss')
  return others
    .filter(({ formId, isValid }) => formId === report.formId && isValid !== false)
    .filter((each) => momentOf(each) > momentOf(report))
    .sort((one, other) => momentOf(other).localeCompare(momentOf(one)))[0]
}

/** The patient's latest symptom reports, answered or not; undefined when the server refuses. */
export async function latestReports({ patientId }: FormRecord) {
  const query = { patientId, formType: 'Scale', filterInit: true } as const
  const sort = { createTime: 'DESC' } as const
  return rowsOf(await request('/form/record/list', { page: 1, size: 50, query, sort }))
}

/** Marks reports as ignored, for all doctors of their teams. True once they are. */
export async function ignoreReports(reports: readonly FormRecord[]) {
  const formRecordIdList = idsOf(reports)
  const body = { isUpdateAllPatient: false, physicianProcStatus: 'Ignore', formRecordIdList } as const
  return (await write('/form/record/batch-physician-proc', body, { showLoading: true })).success
}
