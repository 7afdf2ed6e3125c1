import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { toast } from '@/runtime/toast'
import CaseRemindChoice from './CaseRemindChoice.vue'
import CaseRemindRecord from './CaseRemindRecord.vue'

vi.mock('@/common/server/httpClient', () => ({ request: vi.fn(), ignoreNetworkError: vi.fn() }))

async function opened(sheet: typeof CaseRemindChoice | typeof CaseRemindRecord, list?: object[]) {
  vi.mocked(request).mockResolvedValue({ success: !!list, list } as never)
  const wrapper = mount(sheet, { props: { modelValue: true } })
  await flushPromises()
  return wrapper
}

it('what was reminded of already cannot be chosen, and a double tap sends once', async () => {
  const sheet = await opened(CaseRemindChoice, [
    { name: 'Diagnose', nameDesc: '诊断', isSendRemind: true },
    { name: 'BioMarker' },
  ])
  const control = (text: string) => sheet.findAll('button').find((button) => button.text() === text)
  await control('诊断')?.trigger('click')
  expect(toast.value?.text).toBe('您已经发送过诊断病历上传提醒，请勿频繁操作')
  await control('基因检测')?.trigger('click')
  expect(control('全选')?.attributes('aria-checked')).toBe('false')
  for (const text of ['全选', '发送', '发送']) await control(text)?.trigger('click')
  expect(sheet.emitted('send')).toEqual([[['BioMarker']]])
})

it('the history names a template only where there is one', async () => {
  const sheet = await opened(CaseRemindRecord, [
    { generalTypeDesc: '检查', parseTemplateName: '血常规' },
    { generalTypeDesc: '诊断' },
  ])
  expect(sheet.findAll('li').map((item) => item.text())).toEqual(['检查/血常规', '诊断'])
})
