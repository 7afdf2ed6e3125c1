import { linkTo } from '@/urls/links'

/** The plans on a patient's page, with `id` in front. What is named on the first screen leads there, wherever it began. */
export const planTabAddress = ({ patientId, id }: { patientId: string; id?: string }, teamId: string) =>
  linkTo('pages/patient/detail', { patientId, teamId, current: 0, targetId: id })
