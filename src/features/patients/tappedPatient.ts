import { usePatientsStore } from '@/store/patients'
import type { Patient, TickedPatient } from './api'

declare module '@/store/patients' {
  interface PickedPatient extends TickedPatient {}
  interface TappedPatient extends Patient {}
}

/** A list row that opens a patient's page says whose. */
export const noteTapped = (patient: Patient) => void (usePatientsStore().tapped = patient)

/** What the page can show of its patient before the first reply. */
export function tappedPatient(id: string) {
  const { tapped } = usePatientsStore()
  return tapped?.id === id ? tapped : undefined
}
