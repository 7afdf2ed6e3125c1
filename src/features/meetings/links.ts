import { linkTo } from '@/urls/links'

/** The link to the editor of a meeting; without `id`, of a new one. */
export const editorLink = (id?: string) => linkTo('pages/medical/medical-initiate', { id })

export const joinLink = (id: string) => linkTo('pages/medical/meeting', { id })

/** The link to the page that chooses a patient, the first step towards a meeting's case-discussion file. */
export const patientChoiceLink = (id?: string) => linkTo('pages/medical/medical-detail-patient', { id })
