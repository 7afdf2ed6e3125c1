import { linkTo } from '@/urls/links'

/**
 * The address of the plan tab on a patient's page, which opens with the plan `id`. Unsent items about plans link to it.
 */
export const planTabAddress = ({ patientId, id }: { patientId: string; id?: string }, teamId: string) =>
  linkTo('pages/patient/detail', { patientId, teamId, current: 0, targetId: id })
