import {
  PATIENT,
  patientsIn,
  teamPatientId,
  teamPatientsIn,
  type StoredPatient,
} from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { World } from '../../sandbox/world'

/** The patients whom the main team manages, including those who have died. */
export const managedIn = (world: World) =>
  teamPatientsIn(world).filter(({ teamId, status }) => teamId === TEAM.main && status === 'Bind')

/** Fills the main team up to this many patients. */
export function fillTeam(world: World, count: number, look?: (number: number) => Partial<StoredPatient>) {
  const model = requireRow(patientsIn(world), PATIENT.lung)
  const membership = requireRow(teamPatientsIn(world), teamPatientId(model.id, TEAM.main))
  for (let number = managedIn(world).length; number < count; number++) {
    const id = `patient-extra-${number}`
    patientsIn(world).push({ ...model, id, name: `患者${number}`, ...look?.(number) })
    teamPatientsIn(world).push({
      ...membership,
      id: teamPatientId(id, TEAM.main),
      patientId: id,
      groupIds: [],
      auditedAt: (membership.auditedAt ?? 0) - number * 60_000,
    })
  }
}
