import { patientsIn } from '../seed/patients'
import { teamsIn } from '../seed/teams'
import type { World } from '../world'

const KINDS = {
  team: { fields: /team_?ids?$/i, rowsIn: teamsIn },
  patient: { fields: /patient_?ids?$/i, rowsIn: patientsIn },
}

/**
 * Throws if a field holds an id of the wrong kind, such as a patient's id in `fromTeamId`. The type check can't see
 * that, since every id is a text, and a search for the id would just find nothing.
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
