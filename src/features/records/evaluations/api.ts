import type { Call } from '@/common/server/endpoints'
import type { PatientMedicalRecord, RecordModel } from '../api'

export type LesionKind = 'targetLesion' | 'nonTargetLesion' | 'newTargetLesion'

export type EvaluateImage = Partial<Record<LesionKind, { imageUrl: string }[]>>

declare module '@/features/records/api' {
  /** What only a record of the kind `Evaluation` has. */
  interface PatientMedicalRecord {
    /** The key of its treatment stage. */
    stage?: string
    /** The version of the template that its tree follows. */
    currentVersion?: string
    dataType?: string
    /** "Second" in a stage with a baseline, else "First". */
    dataVersion?: string
    evaluateImage?: EvaluateImage
    /** Kept on another platform: a doctor cannot change it here. */
    mpPlatform?: boolean
  }
}

export type EvaluationRecord = PatientMedicalRecord

/** One treatment stage of a patient. */
export interface EvaluationStage {
  stage?: string
  stageDesc?: string
  startTime?: string
  endTime?: string
  /** Made in the PC client. */
  baseline?: EvaluationRecord
}

interface PatientInTeam {
  patientId: string
  teamId?: string
}

type StageList = Call<PatientInTeam, { list?: EvaluationStage[] }>
type EvaluationList = Call<
  PatientInTeam & { startTime: string; endTime: string },
  { list?: EvaluationRecord[] }
>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/medical-record/evaluationStage': StageList
    '/patient/medical-record/mdt/evaluationStage': StageList
    '/patient/medical-record/evaluationList': EvaluationList
    '/patient/medical-record/mdt/evaluationList': EvaluationList
    /** True: that day's evaluation may be overwritten. False: it may not. Nothing: the day is free. */
    '/patient/medical-record/addCheck': Call<{ model: RecordModel }, { data?: boolean }>
  }
}
