import { defineStore } from 'pinia'

interface PickedPatient {
  id: string
  patientGroupIds?: string[]
}

export interface TeachingTag {
  id: string
  name?: string
}

/** Selections that one screen makes for the next. */
export const usePatientsStore = defineStore('patients', {
  state: () => ({
    /** The team patients picked for a batch action. */
    teamPatientList: [] as PickedPatient[],
    /** The categories picked for the article being edited. */
    teachingTags: [] as TeachingTag[],
    /** The picture preview is open. */
    imageShow: false,
  }),
  actions: {
    setTeamPatientList(rows: PickedPatient[]) {
      this.teamPatientList = rows.map(({ patientGroupIds, id }) => ({ patientGroupIds, id }))
    },
    setTeachingTags(tags?: TeachingTag[]) {
      this.teachingTags = tags ?? []
    },
    setImageShow(open: boolean) {
      this.imageShow = open
    },
  },
})
