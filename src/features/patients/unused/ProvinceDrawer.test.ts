import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import type { PatientPlace } from '../api'
import ProvinceDrawer from './ProvinceDrawer.vue'

vi.mock('@/common/server/httpClient')

const area = (localName: string, ...children: PatientPlace[]): PatientPlace => ({
  localName,
  localId: localName,
  children,
})

test.each([['全部'], ['浙江省 全部'], ['浙江省 杭州市 西湖区']])('reports %s', async (taps) => {
  const list = [area('浙江省', area('杭州市', area('西湖区')))]
  vi.mocked(request).mockResolvedValue({ success: true, list } as never)
  const drawer = mount(ProvinceDrawer, { props: { teamId: 'team' } })
  await flushPromises()
  for (const name of taps.split(' '))
    await drawer
      .findAll('button')
      .find((cell) => cell.text() === name)
      ?.trigger('click')
  expect(drawer.emitted('cellClick')).toMatchObject([[taps.split(' ').map((localName) => ({ localName }))]])
  expect(drawer.emitted('back')).toHaveLength(1)
})
