import { usePatientDetailStore } from '@/store/patientDetail'
import type { Patient } from './api'

declare module '@/store/patientDetail' {
  interface TappedPatient extends Patient {}
}

/** A list row that opens a patient's page says whose. */
export const noteTapped = (patient: Patient) => void (usePatientDetailStore().tapped = patient)

/** What the page can show of its patient before the first reply. */
export function tappedPatient(id: string) {
  const { tapped } = usePatientDetailStore()
  return tapped?.id === id ? tapped : undefined
}
