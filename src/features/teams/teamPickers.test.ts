import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { checkTeamUserPermissonByCode, roleIn } from '@/common/permissions'
import { request } from '@/common/server/httpClient'
import type { Team } from '@/common/team'
import { useStore } from '@/store/central'
import { chooseTeam, getTeamId } from '@/store/chosenTeam'
import PatientFilterTeam from './components/PatientFilterTeam.vue'
import TeamSelect from './components/TeamSelect.vue'
import { ALL_TEAMS, startingTeam } from './teamChoice'
import { useTeamFilter } from './useTeamFilter'

vi.mock('@/common/server/httpClient')

const led: Team = { id: 'led', teamName: '甲组', isDefault: true, teamUser: { id: '1', role: ['Admin'] } }
const joined: Team = { id: 'joined', teamName: '乙组', teamUser: { id: '2', role: ['Doctor'] } }
const mayTransfer = () => checkTeamUserPermissonByCode('updateTeam', roleIn(getTeamId()))
let teams: Team[]

beforeEach(() => {
  setActivePinia(createPinia())
  useStore().CLEARTEAMID()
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
  ['gone', false, true, led],
  ['gone', false, false, undefined],
])('current "%s", all-teams row %s, default wanted %s', (id, isAllTeam, isDefault, expected) => {
  expect(startingTeam([led, joined], id, { isAllTeam, isDefault })).toBe(expected)
})

test('the picked team is ticked, becomes current and brings its own rights', async () => {
  const filter = useTeamFilter({ isCache: true })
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
  const filter = useTeamFilter()
  const first = filter.selectTeam(led)
  await filter.selectTeam(next)
  answer({ success: true, data: led } as never)
  await first
  expect([filter.team.value, mayTransfer()]).toEqual([next, false])
})

test('the default team stands in until the doctor chooses, and for a team that is gone', async () => {
  const filter = useTeamFilter({ isCache: true })
  const settled = async () => [await filter.getTeamList(), getTeamId(), filter.team.value?.teamName]
  expect(await settled()).toEqual([true, 'led', '甲组'])
  for (const chosen of [joined, ALL_TEAMS]) {
    void filter.selectTeam(chosen)
    expect(await settled()).toEqual([true, chosen.id ?? '', chosen.teamName])
  }

  chooseTeam('joined')
  vi.mocked(request).mockResolvedValueOnce({ success: false })
  expect(await settled()).toEqual([false, 'joined', '全部团队'])
  teams = [led]
  expect(await settled()).toEqual([true, 'led', '甲组'])
  teams = []
  expect(await settled()).toEqual([true, '', '全部团队'])
})

test('a list that comes late chooses nothing', async () => {
  let answer = (_reply: never) => {}
  vi.mocked(request).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const filter = useTeamFilter({ isCache: true })
  const listed = filter.getTeamList()
  chooseTeam('joined')
  answer({ success: true, list: teams } as never)
  expect([await listed, getTeamId()]).toEqual([true, 'joined'])
})

test('a nurse without teams is not told to create one', () => {
  useStore().SET_USERINFO({ physician: { role: 'Nurse' } })
  expect(mount(TeamSelect, { props: { modelValue: true, list: [] } }).text()).toContain(
    '可联系领衔医生邀您加入',
  )
})
