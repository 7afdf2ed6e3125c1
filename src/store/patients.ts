import { defineStore } from 'pinia'
import { markRaw } from 'vue'

/** The feature that stores these patients adds their other fields, with `declare module`. */
export interface PickedPatient {
  id: string
}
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
      // There may be thousands, and none of them changes here.
      this.teamPatientList = markRaw(rows)
    },
    setImageShow(open: boolean) {
      this.imageShow = open
    },
  },
})
