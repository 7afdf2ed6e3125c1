import type { AboutPatient, AeCase } from '@/features/forms/api'
import { patientView } from './patients'
import { adverseEventsIn } from './seed/adverseEvents'
import { teamsIn } from './seed/teams'
import type { World } from './world'

// Functions for the two kinds of alerts: patients' symptom reports, and warnings about results.

/** The patient and the team that a symptom report or a warning is about. */
export const aboutPatient = (world: World, { patientId = '', teamId }: AboutPatient): AboutPatient => ({
  patient: patientView(world, patientId),
  team: { teamName: teamsIn(world).find(({ id }) => id === teamId)?.teamName },
})

/** The id of the adverse event that was recorded from a symptom report or a warning. */
export const aeRecordIdOf = (world: World, sourceId: string) =>
  adverseEventsIn(world).find(({ fromId }) => fromId === sourceId)?.id

/** Whether a symptom report or warning passes the list's filter on recorded adverse events. */
export const fitsAeCase = (aeCase: AeCase = 'All', { aeRecordId }: { aeRecordId?: string }) =>
  aeCase === 'All' || (aeCase === 'Recorded') === !!aeRecordId
