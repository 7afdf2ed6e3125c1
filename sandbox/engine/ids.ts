import { patientsIn } from '../seed/patients'
import { teamsIn } from '../seed/teams'
import type { World } from '../world'

const KINDS = {
  team: { fields: /team_?ids?$/i, rowsIn: teamsIn },
  patient: { fields: /patient_?ids?$/i, rowsIn: patientsIn },
}

/**
 * Every id is a text, so the type check lets a team's pass for a patient's, and a search for it just finds nothing. This
 * throws instead, for any field that is named for what it holds, such as `fromTeamId` or `patientIds`.
 */
export function refuseSwappedIds(world: World, body: unknown) {
  const owners = Object.entries(KINDS)
  JSON.stringify(body, (field, value: unknown) => {
    const [own] = owners.find(([, { fields }]) => fields.test(field)) ?? []
    if (!own) return value
    const ids = [value].flat()
    for (const [kind, { rowsIn }] of owners) {
      const swapped = kind === own ? undefined : rowsIn(world).find(({ id }) => ids.includes(id))
      if (swapped) throw new Error(`${field} must be the id of a ${own}, but ${swapped.id} is a ${kind}`)
    }
    return value
  })
}
