import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, it, vi } from 'vitest'
import { write } from '@/common/server/write'
import type { Physician } from '@/common/user'
import { openPage } from '@/runtime/navigation'
import ManagementGrid from './ManagementGrid.vue'
import TaskChip from './TaskChip.vue'
import TaskList from './TaskList.vue'
import { TASK_KINDS, type Task } from './tasks'

vi.mock('@/runtime/navigation')
vi.mock('@/common/server/httpClient', () => ({
  request: vi.fn(async () => ({})),
  ignoreNetworkError: vi.fn(),
}))
vi.mock('@/common/server/write', () => ({ write: vi.fn(async () => ({})) }))

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
})

const FILED: Physician = { role: 'Doctor', isAudited: true, isRecorded: true }

it.each<[string, Physician, boolean, string | undefined]>([
  ['MDT问诊', FILED, true, '/pages/user/onlineReceive?current=1'],
  ['MDT问诊', { ...FILED, isRecorded: false }, true, undefined],
  ['随访服务包', FILED, true, '/pages/order/list?current2=2&current=1'],
  ['随访服务包', FILED, false, undefined],
  ['团队管理', FILED, false, '/pages/team/user-list'],
  ['团队管理', { ...FILED, role: 'Nurse' }, false, undefined],
])('the grid entry %s, for %o with a team: %s, opens %s', async (title, physician, hasTeam, address) => {
  const totalCountAll = { inServerFollowUpTradeCount: 2 }
  const grid = mount(ManagementGrid, {
    props: { user: { physician }, hasTeam, leadsCareGroup: true, totalCountAll },
  })
  await grid
    .findAll('button')
    .find((button) => button.text().includes(title))
    ?.trigger('click')
  expect(vi.mocked(openPage).mock.lastCall?.[0]).toBe(address)
  if (!address) expect(grid.emitted('menuClick')).toHaveLength(1)
})

it('only a chip that is not the current one reports a tap', async () => {
  const chips = TASK_KINDS.slice(0, 2).map((data, index) =>
    mount(TaskChip, { props: { data, index, type: 3 } }),
  )
  for (const chip of chips) await chip.trigger('click')
  expect(chips.map((chip) => [chip.text(), !!chip.emitted('selectItem')])).toEqual([
    ['管理计划0', false],
    ['随访服务包0', true],
  ])
})

it('an admission opens its plan and is confirmed', async () => {
  const task: Task = {
    id: 't',
    execType: 'InHospital',
    execTypeDesc: '入院提醒',
    teamPatientId: 'tp',
    team: { id: 'team' },
    patient: { id: 'p', name: '欧阳迷迭香' },
  }
  const list = mount(TaskList, { props: { list: [task], pageData: { total: 1 } } })
  expect(list.text()).toMatch(/欧阳迷\.\.\.--岁未知\s*今日入院/)
  await list.get('.task').trigger('click')
  expect(openPage).toHaveBeenCalledWith(expect.stringMatching(/patient\/detail.*current=0&taskId=t/))
  expect(write).toHaveBeenCalledWith('/management-plan/patient/task/confirm-hospital', { id: 't' })
})
