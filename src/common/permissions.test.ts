import { expect, test } from 'vitest'
import { toast } from '@/runtime/toast'
import { checkTeamUserPermissonByCode, keepTeamRole, requirePermission, type Membership } from './permissions'

test.each<[Membership | undefined, boolean]>([
  [undefined, false],
  [{ role: [], permissions: ['updateTeam'] }, false],
  [{ role: ['Admin'] }, true],
  [{ role: ['Doctor'], permissions: ['IntoTask'] }, false],
  [{ role: ['Doctor'], permissions: ['updateTeam'] }, true],
])('%j may update the team: %s', (member, allowed) => {
  expect(checkTeamUserPermissonByCode('updateTeam', member)).toBe(allowed)
})

test('the gate goes by the kept role, unless given a member, and says why it refuses', () => {
  keepTeamRole({ role: ['Admin'] })
  expect(requirePermission('updateTeam')).toBe(true)
  expect(toast.value).toBeUndefined()
  expect(requirePermission('updateTeam', { role: ['Doctor'] })).toBe(false)
  expect(toast.value?.text).toBe('您还没有操作权限，请联系领衔医生')
})
