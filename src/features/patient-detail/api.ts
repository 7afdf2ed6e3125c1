import type { Call, Write } from '@/common/server/endpoints'
import type { PatientProfile, TeamPatient } from '@/features/patients/api'

/** All data of the patient whose page is open. `status` is the patient's state in the page's team. */
export interface PatientDetail extends PatientProfile {
  /** The patient's membership in the page's team. */
  list?: TeamPatient
}

/** One kind of medical record, such as diagnoses, on the overview of a patient's page. */
export interface PatientOverviewItem {
  patientGeneralType: string
  patientGeneralTypeDesc?: string
  recordCount?: number
  status?: 'Done' | 'NoUpload'
}

export interface OverviewSettings {
  generalTypes: string[]
  isAll: boolean
  /** The ids of the teams to which the settings apply. With `isAll`, those to which they don't. */
  teamIds: string[]
  currentTeamId: string
}

type PatientCall<Row> = Call<{ patientId: string; teamId: string }, { list?: Row[] }>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/medical-record/getPatientOverviewData': PatientCall<PatientOverviewItem>
    '/patient/medical-record/mdt/getPatientOverviewData': PatientCall<PatientOverviewItem>
    /** Whether the patient is due for an evaluation of the treatment: if so, the list has an entry. */
    '/patient/medical-record/treatmentEvaluationReminderzByPatient': PatientCall<object>
    '/patient/remark-update': Write<{ id: string; remark: string; teamId: string }>
    '/team/updateBatch': Write<OverviewSettings>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** "true" once a patient's course timeline has been asked for. Until then its explanation opens by itself. */
    isShowTip: string
    /** JSON text: for each patient, when the evaluation reminder was muted. */
    'QM-not-remind-time': string
  }
}
