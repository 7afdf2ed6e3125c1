import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { request } from '@/common/server/httpClient'
import { noFilter } from '@/store/patientList'
import { useTabRows } from './useTabRows'

vi.mock('@/common/server/httpClient')

test('a return from a patient reloads that row alone, any other all that are shown', async () => {
  setActivePinia(createPinia())
  const filter = { ...noFilter(), teamId: 'first', keyWords: '', supervised: false, planId: '' }
  const tab = effectScope().run(() => useTabRows(() => ({ ...filter })))!
  const row = (id: string, remark?: string) => ({ id, patientId: id, remark })
  const answer = (...list: object[]) =>
    vi.mocked(request).mockImplementationOnce(async (_, body) => {
      const total_page = body && 'size' in body ? Math.ceil(12 / Number(body.size)) : 0
      return { success: true, list, total: { total: 12, total_page } } as never
    })
  const asked = () => vi.mocked(request).mock.lastCall?.[1]

  answer(row('a'), row('b'))
  await tab.show()
  answer(row('c'))
  await tab.list.loadMore()

  answer(row('b', '新备注'))
  tab.noteOpened('a')
  tab.noteOpened('b')
  await tab.show()
  expect(asked()).toMatchObject({ query: { patientId: 'b' } })
  expect(tab.list.rows).toEqual([row('a'), row('b', '新备注'), row('c')])

  // The patient no longer matches the filter.
  answer()
  answer(row('b'), row('c'))
  tab.noteOpened('a')
  await tab.show()
  expect(asked()).toMatchObject({ page: 1, size: 20, query: { teamId: 'first' } })
  expect(tab.list.rows).toEqual([row('b'), row('c')])

  answer(row('new'), row('b'), row('c'))
  await tab.show()
  expect(tab.list.rows).toHaveLength(3)

  answer(row('d'))
  filter.teamId = 'second'
  tab.noteOpened('b')
  await tab.show()
  expect(asked()).toMatchObject({ size: 10, query: { teamId: 'second' } })
  expect(tab.list.rows).toEqual([row('d')])
})
