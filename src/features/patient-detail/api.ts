import type { Call, Write } from '@/common/server/endpoints'
import type { PatientProfile, TeamPatient } from '@/features/patients/api'

/** A patient, with `status` as it is in the page's team. */
export interface PatientDetail extends PatientProfile {
  /** The patient's row in that team. */
  list?: TeamPatient
}

/** One record module that the team's overview shows. */
export interface PatientOverviewItem {
  patientGeneralType: string
  patientGeneralTypeDesc?: string
  recordCount?: number
  status?: 'Done' | 'NoUpload'
}

export interface OverviewSettings {
  generalTypes: string[]
  isAll: boolean
  /** With `isAll`, the teams to leave out. */
  teamIds: string[]
  currentTeamId: string
}

type PatientCall<Row> = Call<{ patientId: string; teamId: string }, { list?: Row[] }>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/medical-record/getPatientOverviewData': PatientCall<PatientOverviewItem>
    '/patient/medical-record/mdt/getPatientOverviewData': PatientCall<PatientOverviewItem>
    /** The evaluations that are due. */
    '/patient/medical-record/treatmentEvaluationReminderzByPatient': PatientCall<object>
    '/patient/remark-update': Write<{ id: string; remark: string; teamId: string }>
    '/team/updateBatch': Write<OverviewSettings>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** "true" once a course timeline has been asked for; until then its explanation opens by itself. */
    isShowTip: string
    /** JSON text: for each patient, when the evaluation reminder was muted. */
    'QM-not-remind-time': string
  }
}
