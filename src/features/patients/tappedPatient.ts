import { usePatientsStore } from '@/store/patients'
import type { Patient, TeamPatient } from './api'

declare module '@/store/patients' {
  interface PickedPatient extends TeamPatient {}
  interface TappedPatient extends Patient {}
}

/** Notes which patient was tapped in a list, just before the patient's page opens. */
export const noteTapped = (patient: Patient) => void (usePatientsStore().tapped = patient)

/** The tapped patient's data, which the page shows until the first reply. */
export function tappedPatient(id: string) {
  const { tapped } = usePatientsStore()
  return tapped?.id === id ? tapped : undefined
}
