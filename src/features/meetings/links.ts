import { linkTo } from '@/urls/links'

/** The editor on a meeting, or on a new one. */
export const editorLink = (id?: string) => linkTo('pages/medical/medical-initiate', { id })

export const joinLink = (id: string) => linkTo('pages/medical/meeting', { id })

/** The first step towards a case-discussion file. */
export const patientChoiceLink = (id?: string) => linkTo('pages/medical/medical-detail-patient', { id })
