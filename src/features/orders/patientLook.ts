import type { Patient, PatientLook } from '@/features/patients/api'
import type { FollowPatient } from './api'

/** The patient of any kind of order. An inquiry has the name in `name`, a package or consultation in `patientName`. */
export type OrderPatient = Partial<Patient & FollowPatient>

/** The patient of an order, with the fields that components for patients draw. */
export const patientLookOf = (patient?: OrderPatient): PatientLook => ({
  ...patient,
  name: patient?.patientName ?? patient?.name,
  isFollowupVip: patient?.isFollowup,
})
