import type { Sex, TeamPatientStatus } from '@/features/patients/api'
import { linkTo } from '@/urls/links'
import type { CaseSelection } from './caseSelection'

/** The doctor's patient page, the data manager's, and the case-discussion file builder. */
export type HostRole = 'doctor' | 'dataManager' | 'caseFile'

/** What a page tells the record views that it places: `<DiagnoseTab :host />`. */
export type RecordHost = {
  patientId: string
  patientName?: string
  sex?: Sex
  /** The team in which the page shows the patient. */
  teamId?: string
  /** Opened from an order: records are read through the `mdt/` paths. */
  mdt?: boolean
  /** The `source` of the page's query, which some records hand on to their detail page. */
  source?: string
  /** "Submit" while the page shows a transfer request that waits for its review. */
  reviewStatus?: string
  /** The patient's status in the team. */
  status?: TeamPatientStatus
} & ({ role: 'doctor' | 'dataManager'; selection?: never } | { role: 'caseFile'; selection: CaseSelection })

/** The role for a route. Some pages exist both for doctors and for data managers. */
export const roleOnRoute = (route: string): HostRole =>
  route.includes('dataManage') ? 'dataManager' : 'doctor'

/** Only the doctor's page marks the records that were made by recognition. */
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
