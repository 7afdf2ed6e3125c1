import type { Patient, PatientLook } from '@/features/patients/api'
import type { FollowPatient } from './api'

/** An inquiry's patient has a `name`, that of a package or a consultation a `patientName`. */
export type OrderPatient = Partial<Patient & FollowPatient>

export const lookOf = (patient?: OrderPatient): PatientLook => ({
  ...patient,
  name: patient?.patientName ?? patient?.name,
  isFollowupVip: patient?.isFollowup,
})
