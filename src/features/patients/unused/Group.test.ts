import { flushPromises, mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { usePatientListStore } from '@/store/patientList'
import Group from './Group.vue'

vi.mock('@/common/server/httpClient')

test('puts "未分组" first without counting it, and filters by the tapped row alone', async () => {
  setActivePinia(createPinia())
  const list = [
    { id: 'a', name: '化疗中', patientCount: 3 },
    { name: '未分组', patientCount: 12 },
  ]
  vi.mocked(request).mockResolvedValue({ success: true, list, total: { total: 2 } } as never)
  const filter = usePatientListStore()
  filter.tagIds = ['tag']
  const tab = mount(Group, { props: { page: 3 } })
  await flushPromises()
  expect(vi.mocked(request).mock.lastCall?.[1]).toMatchObject({ page: 1, size: 30 })
  expect(tab.text()).toBe('未分组（12）化疗中（3）共1条数据')
  await tab.get('button').trigger('click')
  expect(filter.$state).toMatchObject({
    groupIds: ['0'],
    tagIds: [],
    statusList: ['Bind', 'Transfer', 'UnBind'],
  })
  expect(tab.emitted('changeTabs')).toHaveLength(1)
})
