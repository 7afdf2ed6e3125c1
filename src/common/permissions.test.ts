import { expect, test } from 'vitest'
import { checkTeamUserPermissonByCode, type Membership } from './permissions'

test.each<[Membership | undefined, boolean]>([
  [undefined, false],
  [{ role: [], permissions: ['updateTeam'] }, false],
  [{ role: ['Admin'] }, true],
  [{ role: ['Doctor'], permissions: ['IntoTask'] }, false],
  [{ role: ['Doctor'], permissions: ['updateTeam'] }, true],
])('%j may update the team: %s', (member, allowed) => {
  expect(checkTeamUserPermissonByCode('updateTeam', member)).toBe(allowed)
})
