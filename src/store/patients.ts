import { defineStore } from 'pinia'
import { markRaw } from 'vue'

/**
 * A patient who was picked for a batch action. The feature that stores these patients adds their other fields, with
 * `declare module`.
 */
export interface PickedPatient {
  id: string
}
/** The row of a patient list that opened the patient's page. The feature that owns the list adds its fields. */
export interface TappedPatient {
  id: string
}

/** The patients that one screen hands to the next: those who were picked, and the one who was tapped. */
export const usePatientsStore = defineStore('patients', {
  state: () => ({
    /** The patients of a team who were picked for a batch action. */
    teamPatientList: [] as PickedPatient[],
    /** The row of the list that opened a patient's page. The page shows it until the patient's own record has come. */
    tapped: undefined as TappedPatient | undefined,
    /** Whether the picture preview is open. */
    imageShow: false,
  }),
  actions: {
    setTeamPatientList(rows: PickedPatient[]) {
      // The picked patients are not made reactive: there may be thousands, and none of them changes here.
      this.teamPatientList = markRaw(rows)
    },
    setImageShow(open: boolean) {
      this.imageShow = open
    },
  },
})
