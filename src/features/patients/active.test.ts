import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { toast } from '@/runtime/toast'
import { areStillActive, inactiveReason, isStillActive } from './active'
import type { TeamPatient } from './api'

vi.mock('@/common/server/httpClient')

test.each([
  ['in the care of the team', { status: 'Bind' }, undefined],
  ['waiting for the team', { status: 'Init' }, undefined],
  ['known from an inquiry only', {}, undefined],
  ['with another team', { status: 'Transfer' }, '已离开团队'],
  ['with another doctor', { status: 'UnBind' }, '已离开团队'],
  ['dead', { status: 'Bind', isDeath: true }, '已去世'],
  ['dead since the move', { status: 'Transfer', isDeath: true }, '已去世'],
  ['dead, in a row of a list', { status: 'Bind', patient: { isDeath: true } }, '已去世'],
] as const)('a patient who is %s', (_, patient, reason) => {
  expect(inactiveReason(patient)).toBe(reason)
})

const row = (name: string, change: Partial<TeamPatient> = {}, isDeath = false): TeamPatient => ({
  id: name,
  patientId: name,
  teamId: 'team',
  status: 'Bind',
  patient: { id: name, name, isDeath },
  ...change,
})
const chosen = ['甲', '乙', '丙', '丁'].map((name) => row(name))
const dead = row('乙', {}, true)
const moved = row('丙', { status: 'Transfer' })
const [first, second, , last] = chosen

test.each([
  ['all are there', chosen, {}, undefined, undefined],
  ['one has died, one has left', [first, dead, moved, last], {}, [first, last], '乙已去世，丙已离开团队'],
  [
    'it concerns the dead, too',
    [first, dead, moved, last],
    { dead: true },
    [first, second, last],
    '丙已离开团队',
  ],
  ['one is left out', [first, second, last], { unlisted: '已有预警' }, [first, second, last], '丙已有预警'],
] as const)('the list of chosen patients, when %s', async (_, list, conditions, left, notice) => {
  toast.value = undefined
  vi.mocked(request).mockResolvedValue({ success: true, list } as never)
  const keep = vi.fn()
  expect(await areStillActive(chosen, keep, conditions)).toBe(!left)
  expect(keep.mock.calls).toEqual(left ? [[left]] : [])
  expect(toast.value).toEqual(notice && { text: `${notice}，已从名单中移除`, success: false })
})

test('nothing is sent to patients whose state cannot be read', async () => {
  vi.mocked(request).mockResolvedValue({ success: false } as never)
  expect(await areStillActive(chosen, vi.fn())).toBe(false)
  expect(await isStillActive('甲', 'team')).toBe(false)
})
