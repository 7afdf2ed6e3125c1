import type { Sex, TeamPatientStatus } from '@/features/patients/api'
import { linkTo } from '@/urls/links'
import type { CaseSelection } from './caseSelection'

/**
 * The kind of page that shows the records: the doctor's patient page, the data manager's, or the one that builds a
 * case-discussion file.
 */
export type HostRole = 'doctor' | 'dataManager' | 'caseFile'

/** What a page tells the record views that it places: `<DiagnoseTab :host />`. */
export type RecordHost = {
  patientId: string
  patientName?: string
  sex?: Sex
  /** The team in which the page shows the patient. */
  teamId?: string
  /** Whether the page was opened from an order. Records are then read through the `mdt/` paths. */
  mdt?: boolean
  /** The `source` of the page's query, which some records hand on to their detail page. */
  source?: string
  /** The state of the transfer request that the page shows: "Submit" while it waits for its review. */
  reviewStatus?: string
  /** The patient's status in the team. */
  status?: TeamPatientStatus
} & ({ role: 'doctor' | 'dataManager'; selection?: never } | { role: 'caseFile'; selection: CaseSelection })

/** The role for which a route shows its page: doctor or data manager. Some pages exist for both. */
export const roleOnRoute = (route: string): HostRole =>
  route.includes('dataManage') ? 'dataManager' : 'doctor'

/** Whether a record gets the mark for recognition from a picture. Only the doctor's page shows this mark. */
export const marksRecognition = (host: RecordHost, record: { createType?: string }) =>
  host.role === 'doctor' && record.createType === 'OCR'

export const recordAddress = (host: RecordHost, id: string) =>
  linkTo('pages/patient/recorddetail/detail', {
    id,
    patientId: host.role === 'doctor' ? host.patientId : undefined,
  })

export const formRecordAddress = ({ reviewStatus }: RecordHost, id: string) =>
  linkTo('pages/management-plan/scale-record-detail', { id, reviewStatus })

export const geneTestAddress = ({ role }: RecordHost, id: string) =>
  linkTo(`pages/${role === 'dataManager' ? 'dataManage' : 'patient'}/recorddetail/geneDetail`, { id })
