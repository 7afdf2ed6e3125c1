import type { Call } from '@/common/server/endpoints'
import type { PatientMedicalRecord, RecordModel } from '../api'

export type LesionKind = 'targetLesion' | 'nonTargetLesion' | 'newTargetLesion'

export type EvaluateImage = Partial<Record<LesionKind, { imageUrl: string }[]>>

declare module '@/features/records/api' {
  /** The fields that only records of the kind `Evaluation` have. */
  interface PatientMedicalRecord {
    /** The key of the treatment stage that the evaluation belongs to. */
    stage?: string
    /** The version of the template that the evaluation's tree follows. */
    currentVersion?: string
    dataType?: string
    /** Whether the treatment stage has a baseline: "Second" if it has one, else "First". */
    dataVersion?: string
    evaluateImage?: EvaluateImage
    /** Whether the evaluation is kept on another platform. A doctor cannot change it here. */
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
  /** The baseline evaluation of the treatment stage. It is made in the PC client. */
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
    /**
     * Asks whether a new evaluation may be saved for its day. True: it would overwrite the one of that day. False: it
     * may not. No data: the day is free.
     */
    '/patient/medical-record/addCheck': Call<{ model: RecordModel }, { data?: boolean }>
  }
}
