import { defineStore } from 'pinia'
import { storage } from '@/common/storage'

export interface PatientPageParams {
  from?: string
  id?: string
  patientId?: string
  teamPatientId?: string
}

/** One treatment stage of a patient, for efficacy evaluation. */
export interface EvaluationStage {
  stage?: string
  stageDesc?: string
  startTime?: string
  endTime?: string
}

// The features that own these records add their fields with `declare module '@/store/patientDetail'`.
export interface OpenPatient {
  id?: string
}
export interface EditedEvaluation {
  id?: string
}
export interface TappedPatient {
  id: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    baseLineItem: EvaluationStage
  }
}

/** What the open patient detail shares with the record views and editors that it leads to. */
export const usePatientDetailStore = defineStore('patientDetail', {
  state: () => ({
    pageParams: {} as PatientPageParams,
    patientDetail: {} as OpenPatient,
    baseLineItem: {} as EvaluationStage,
    evaluationItem: {} as EditedEvaluation,
    /** The row that opened the page, which shows it until its own record has come. */
    tapped: undefined as TappedPatient | undefined,
  }),
  actions: {
    setPageParams(params: PatientPageParams) {
      this.pageParams = params
    },
    /** Without a record, the one loaded before stays. */
    setDetail(patient?: OpenPatient) {
      if (patient) this.patientDetail = patient
    },
    setBaseLineItem(stage: EvaluationStage) {
      this.baseLineItem = stage
      storage.set('baseLineItem', stage)
    },
    setEvaluationItem(evaluation: EditedEvaluation) {
      this.evaluationItem = evaluation
    },
  },
})
