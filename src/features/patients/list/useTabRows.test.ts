import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { useStore } from '@/store/central'
import { useTabRows } from './useTabRows'

vi.mock('@/common/httpClient')

test('a return from a patient reloads that row alone, unless the query has changed', async () => {
  setActivePinia(createPinia())
  const query = { teamId: 'first' }
  const tab = effectScope().run(() => useTabRows(() => ({ ...query })))!
  const row = (id: string, remark?: string) => ({ id, patientId: id, remark })
  const answer = (...list: object[]) =>
    vi.mocked(request).mockResolvedValueOnce({ success: true, list } as never)
  const comeBack = () => (globalEvents.emit('fromDetail', true), tab.show())

  answer(row('a'), row('b'))
  await tab.show()
  answer(row('b', '新备注'))
  tab.noteOpened('a')
  tab.noteOpened('b')
  await comeBack()
  expect(vi.mocked(request).mock.lastCall?.[1]).toMatchObject({ query: { patientId: 'b' } })
  expect(tab.list.rows).toEqual([row('a'), row('b', '新备注')])
  expect(useStore().teamInfo?.query).toEqual(query)

  // From a page that no row opened.
  await comeBack()
  expect(request).toHaveBeenCalledTimes(2)

  answer(row('c'))
  query.teamId = 'second'
  await comeBack()
  expect(tab.list.rows).toEqual([row('c')])
})
