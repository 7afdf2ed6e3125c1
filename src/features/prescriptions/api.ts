import type { Call } from '@/common/endpoints'

export interface Prescription {
  id: string
  status?: string
  patientId?: string
  teamId?: string
  tradeId?: string
  /** The signed prescription as a picture, and as a document. */
  posterUrl?: string
  posterPdfUrl?: string
  rejectReason?: string
  /** Refused before review: the chat then offers to end the inquiry without it. */
  prePrescriptionRejectFLag?: boolean
}

/** The outpatient record of an inquiry. */
export interface MedicalAdvice {
  chiefComplaint?: string
  presentHistory?: string
  pastHistory?: string
  allergicHistory?: string
  /** The family history. */
  pastMedicalHistory?: string
  diagnosisIds?: string[]
  diagnosisNames?: string[]
  /** The treatment advice. */
  dispose?: string
}

/** What the patient wrote when asking for an inquiry. */
export interface IllnessDescription {
  chiefComplaint?: string
  pastHistory?: string
  allergicHistory?: string
  /** The family history. */
  pastMedicalHistory?: string
  diagnose?: string
  diseaseAttachment?: string[]
}

interface MedicalAdviceUpdate {
  tradeId: string
  medicalAdvice: MedicalAdvice
  callBackUrl: string
  navigateBackDelta: number
  source?: string
  sendType?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/prescription/get': Call<{ id: string }, { data?: Prescription }>
    '/trade/inquiry-message/get': Call<{ tradeId: string }, { data?: IllnessDescription }>
    '/trade/updateDocAdvice': Call<
      MedicalAdviceUpdate,
      { data?: { shortUrl?: string; type?: number; teamId?: string } }
    >
  }
}
