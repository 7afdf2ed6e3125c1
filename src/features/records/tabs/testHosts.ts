import { flushPromises, mount, type VueWrapper } from '@vue/test-utils'
import { createPinia } from 'pinia'
import { vi } from 'vitest'
import { reactive, type Component } from 'vue'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { createPage, PAGE } from '@/runtime/page'
import type { RecordHost } from '../host'

// Helpers for tests that mount a record tab. The tests mock `request` and `write` themselves.

export const fakePage = Object.assign(createPage({ route: '', query: {}, address: '/' }, {}), {
  place: 'top' as const,
  visible: true,
})
export const doctorHost: RecordHost = { role: 'doctor', patientId: 'p' }

export function caseFileHost(...idList: string[]) {
  const selection = reactive({ idList, choose: (ids: string[]) => void (selection.idList = ids) })
  return { role: 'caseFile', patientId: 'p', selection } satisfies RecordHost
}

/** Mounts a component for a test. Every call to the server is answered with the rows in `list`. */
export async function show(view: Component, props: object, list: object[] = [], data?: object) {
  const reply = { success: true, list, data } as never
  vi.mocked(request).mockResolvedValue(reply)
  vi.mocked(write).mockResolvedValue(reply)
  const global = { plugins: [createPinia()], provide: { [PAGE]: fakePage }, stubs: { ChartFrame: true } }
  const tab = mount(view, { props: { ...props }, global })
  await flushPromises()
  return tab
}

export async function tap(tab: VueWrapper, text: string) {
  const button = tab.findAll('button, label').find((candidate) => candidate.text().includes(text))
  if (!button) throw new Error(`no button "${text}"`)
  await button.trigger('click')
  await flushPromises()
}

export const requestedPaths = () => vi.mocked(request).mock.calls.map(([path]) => path)
export const writeCalls = () => vi.mocked(write).mock.calls
