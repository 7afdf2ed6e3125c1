import type { Patient } from './api'

let tapped: Patient | undefined

/** A list row that opens a patient's page says whose. */
export const noteTapped = (patient: Patient) => void (tapped = patient)

/** What the page can show of its patient before the first reply. */
export const tappedPatient = (id: string) => (tapped?.id === id ? tapped : undefined)
