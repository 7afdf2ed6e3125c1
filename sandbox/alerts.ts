import type { AboutPatient, AeCase } from '@/features/forms/api'
import { patientView } from './patients'
import { adverseEventsIn } from './seed/adverseEvents'
import { teamsIn } from './seed/teams'
import type { World } from './world'

// What symptom reports and warnings have in common.

export const aboutPatient = (world: World, { patientId = '', teamId }: AboutPatient): AboutPatient => ({
  patient: patientView(world, patientId),
  team: { teamName: teamsIn(world).find(({ id }) => id === teamId)?.teamName },
})

/** The adverse event that was recorded from a report or a warning. */
export const aeRecordIdOf = (world: World, sourceId: string) =>
  adverseEventsIn(world).find(({ fromId }) => fromId === sourceId)?.id

export const fitsAeCase = (aeCase: AeCase = 'All', { aeRecordId }: { aeRecordId?: string }) =>
  aeCase === 'All' || (aeCase === 'Recorded') === !!aeRecordId
