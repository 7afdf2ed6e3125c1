import { defineStore } from 'pinia'

interface PickedPatient {
  id: string
  patientGroupIds?: string[]
  patient?: { name?: string }
}

/** The feature that stores the tapped patient adds its other fields, with `declare module`. */
export interface TappedPatient {
  id: string
}

/** Selections that one screen makes for the next. */
export const usePatientsStore = defineStore('patients', {
  state: () => ({
    /** The team patients picked for a batch action. */
    teamPatientList: [] as PickedPatient[],
    /** The row that opened a patient's page, which shows it until its own record has come. */
    tapped: undefined as TappedPatient | undefined,
    /** The picture preview is open. */
    imageShow: false,
  }),
  actions: {
    setTeamPatientList(rows: PickedPatient[]) {
      this.teamPatientList = rows.map(({ patientGroupIds, id, patient }) => ({
        patientGroupIds,
        id,
        patient: { name: patient?.name },
      }))
    },
    setImageShow(open: boolean) {
      this.imageShow = open
    },
  },
})
