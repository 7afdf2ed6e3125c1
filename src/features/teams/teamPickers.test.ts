import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { createApp } from 'vue'
import { request } from '@/common/httpClient'
import { checkTeamUserPermissonByCode, roleIn } from '@/common/permissions'
import { getTeamId } from '@/common/signIn'
import type { Team } from '@/common/team'
import { createPage, PAGE } from '@/runtime/page'
import { useStore } from '@/store/central'
import { setCurrentTeam } from '@/store/team'
import PatientFilterTeam from './components/PatientFilterTeam.vue'
import TeamSelect from './components/TeamSelect.vue'
import { ALL_TEAMS, startingTeam } from './teamChoice'
import { useTeamFilter } from './useTeamFilter'

vi.mock('@/common/httpClient')

const led: Team = { id: 'led', teamName: '甲组', isDefault: true, teamUser: { id: '1', role: ['Admin'] } }
const joined: Team = { id: 'joined', teamName: '乙组', teamUser: { id: '2', role: ['Doctor'] } }
const page = Object.assign(createPage({ route: '', query: {}, address: '/' }, {}), { place: 'top' })
const filterWith = (options?: Parameters<typeof useTeamFilter>[0]) =>
  createApp({})
    .provide(PAGE, page)
    .runWithContext(() => useTeamFilter(options))
const mayTransfer = () => checkTeamUserPermissonByCode('updateTeam', roleIn(getTeamId()))
let teams: Team[]

beforeEach(() => {
  setActivePinia(createPinia())
  setCurrentTeam(undefined)
  teams = [led, joined]
  vi.mocked(request).mockImplementation(async (_, body) => {
    const data = teams.find((team) => team.id === (body as { id?: string }).id)
    return { success: true, list: teams, data } as never
  })
})

test.each([
  ['joined', true, true, joined],
  ['', true, false, ALL_TEAMS],
  ['gone', true, true, led],
  ['gone', false, true, undefined],
])('current "%s", all-teams row %s, default wanted %s', (id, isAllTeam, isDefault, expected) => {
  expect(startingTeam([led, joined], id, { isAllTeam, isDefault })).toBe(expected)
})

test('the picked team is ticked, becomes current and brings its own rights', async () => {
  const filter = filterWith({ isCache: true, isDefault: true })
  await filter.getTeamList()
  expect([getTeamId(), mayTransfer()]).toEqual(['led', true])

  const panel = mount(PatientFilterTeam, {
    props: {
      modelValue: true,
      teamList: filter.teamList.value,
      loader: filter.loader,
      teamId: 'led',
      onSelectItem: filter.selectTeam,
    },
  })
  expect(panel.get('[aria-selected=true]').text()).toBe('甲组(默认)')
  await panel.findAll('[role=option]')[2]?.trigger('click')
  await flushPromises()
  expect([getTeamId(), mayTransfer()]).toEqual(['joined', false])
})

test.each([joined, ALL_TEAMS])('a late reply does not bring its rights into $teamName', async (next) => {
  let answer = (_reply: never) => {}
  vi.mocked(request).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const filter = filterWith()
  const first = filter.selectTeam(led)
  await filter.selectTeam(next)
  answer({ success: true, data: led } as never)
  await first
  expect([filter.team.value, mayTransfer()]).toEqual([next, false])
})

test('a list that comes when another page shows leaves the chosen team alone', async () => {
  const filter = filterWith({ isCache: true, isDefault: true })
  const listed = filter.getTeamList()
  page.place = 'covered'
  setCurrentTeam({ id: 'clinic' })
  expect([await listed, getTeamId()]).toEqual([false, 'clinic'])
  page.place = 'top'
})

test('a failed list changes nothing; an empty one takes team and role away', async () => {
  setCurrentTeam(led)
  const filter = filterWith({ isAllTeam: false })
  vi.mocked(request).mockResolvedValueOnce({ success: false })
  expect([await filter.getTeamList(), getTeamId()]).toEqual([false, 'led'])
  teams = []
  expect([await filter.getTeamList(), getTeamId(), mayTransfer()]).toEqual([true, '', false])
})

test.each([
  ['common', 0, 'led', []],
  ['common', 1, 'joined', ['changeTeam']],
  ['select', 1, 'led', ['selectItem']],
] as const)('the sheet in %s mode, row %i', async (type, row, current, events) => {
  setCurrentTeam(led)
  const sheet = mount(TeamSelect, { props: { modelValue: true, list: teams, type } })
  await sheet.findAll('[role=option]')[row]?.trigger('click')
  expect(getTeamId()).toBe(current)
  expect(['changeTeam', 'selectItem'].filter((event) => sheet.emitted(event))).toEqual(events)
})

test('a nurse without teams is not told to create one', () => {
  useStore().SET_USERINFO({ physician: { role: 'Nurse' } })
  expect(mount(TeamSelect, { props: { modelValue: true, list: [] } }).text()).toContain(
    '可联系领衔医生邀您加入',
  )
})
