import { flushPromises } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { request } from '@/common/server/httpClient'
import { usePatientListStore } from '@/store/patientList'
import { noChoice, rangeFault, toTagGroups } from './criteria'
import { sectionsOf } from './sections'
import { useScreening } from './useScreening'

vi.mock('@/common/server/httpClient')

const SERVED = ['来源', '疾病', '基因', '药物', '分型', '建档'].map((name) => ({
  id: name,
  name,
  children: [{ id: `${name}-1`, name: `${name}甲` }],
}))

const screeningWith = (options: Parameters<typeof useScreening>[0]) =>
  effectScope().run(() => useScreening(options))!

beforeEach(() => {
  setActivePinia(createPinia())
  vi.mocked(request).mockResolvedValue({
    success: true,
    list: SERVED,
    result: [{ value: '1', title: '肺癌' }],
  } as never)
})

test('places its own sections among the groups of the server', () => {
  const titles = sectionsOf(SERVED).map(({ title }) => title)
  expect(titles.join(' ')).toBe(
    '疾病 基因 分型 药物 患者性别 患者年龄 生存状态 绑定时间 建档 患者活跃度 管理状态',
  )
})

test('lists groups, then drugs by category, then ages; never diseases', () => {
  const criteria = toTagGroups(sectionsOf(SERVED), {
    ...noChoice(),
    itemIds: { 疾病: ['疾病甲'], sexList: ['Woman', 'Man'] },
    ranges: { patientBindTime: { start: '2026-01-01', end: '2026-01-31' } },
    drugs: ['a', 'b', 'a'].map((parentId, index) => ({ id: `${index}`, name: '', parentId })),
    drugRange: { end: null },
    ageBegin: '20',
  })
  const drug = { startTime: '', endTime: null, name: '药物', drug: true }
  expect(criteria).toEqual([
    { tagGroupId: 'sexList', tagIds: ['Man', 'Woman'], startTime: null, endTime: null },
    {
      tagGroupId: 'patientBindTime',
      tagIds: null,
      startTime: '2026-01-01 00:00:00',
      endTime: '2026-01-31 23:59:59',
    },
    { tagGroupId: 'a', tagIds: ['0', '2'], ...drug },
    { tagGroupId: 'b', tagIds: ['1'], ...drug },
    { tagGroupId: 'ageRange', tagIds: [], startTime: null, endTime: null, ageBegin: 20, ageEnd: null },
  ])
})

test.each([
  ['start', '2026-03-10', '开始时间不得大于结束时间'],
  ['end', '2026-03-01', '结束时间不得小于开始时间'],
  ['start', '2026-03-09', undefined],
] as const)('a %s on %s gives %s', (side, day, fault) => {
  expect(rangeFault({ start: '2026-03-01', end: '2026-03-10' }, side, day)).toBe(fault)
})

test('unticking survival leaves the rest of the filter, and the chips follow an emptied store', async () => {
  const store = usePatientListStore()
  const screening = screeningWith({ shared: true })
  await flushPromises()
  screening.toggleItem(screening.sections[0]!, '肺癌')
  screening.toggleSurvival(true)
  expect([store.isDeath, store.statusList.length, screening.checkboxNum]).toEqual([true, 3, 3])
  store.groupIds = ['group']
  screening.toggleSurvival(true)
  expect(store.$state).toMatchObject({ isDeath: undefined, groupIds: ['group'], diseases: ['肺癌'] })
  // Whoever is in the group is still to be found.
  expect(store.statusList).toHaveLength(3)
  store.groupIds = []
  expect(store.statusList).toEqual(['Bind'])
  store.setCleanAll()
  expect(screening.checkboxNum).toBe(1)
})

test('starts from initial items and from saved criteria', async () => {
  const saved = [
    { tagGroupId: 'patientBindTime', tagIds: null, startTime: '2026-01-01 00:00:00', endTime: null },
    { tagGroupId: 'a', tagIds: ['0'], startTime: '', endTime: null, name: '药物', drug: true },
    { tagGroupId: 'ageRange', tagIds: [], startTime: null, endTime: null, ageBegin: 20, ageEnd: null },
  ]
  const screening = screeningWith({ initActive: [{ parentName: '建档', name: '建档甲' }] })
  screening.filter.filters = saved
  await flushPromises()
  expect(screening.tagGroups).toMatchObject([saved[0], { tagIds: ['建档-1'] }, saved[1], saved[2]])
  expect(usePatientListStore().filters).toEqual([])
})
