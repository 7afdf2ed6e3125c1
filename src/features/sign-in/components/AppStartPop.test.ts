import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { mayLeaveAll, relaunch } from '@/runtime/navigation'
import { logout } from '@/store/user'
import { sendConsent } from '../agreements'
import AppStartPop from './AppStartPop.vue'

vi.mock('../agreements')
vi.mock('@/store/user')
vi.mock('@/runtime/navigation')
beforeEach(() => vi.resetAllMocks())

async function tapTwice(name: string) {
  const popup = mount(AppStartPop, { props: { modelValue: true } })
  await flushPromises()
  const button = popup.findAll('button').find((button) => button.text() === name)
  await Promise.all([button?.trigger('click'), button?.trigger('click')])
  await flushPromises()
  return popup
}

test('agreeing goes on without waiting for the server', async () => {
  vi.mocked(sendConsent).mockReturnValue(new Promise(() => {}))
  const popup = await tapTwice('同意')
  expect(vi.mocked(sendConsent).mock.calls).toEqual([[true]])
  expect(popup.emitted('confirm')).toHaveLength(1)
})

test.each([true, false])('declining signs out only if the server took it (%s)', async (success) => {
  vi.mocked(sendConsent).mockResolvedValue({ success })
  vi.mocked(mayLeaveAll).mockResolvedValue(true)
  const popup = await tapTwice('不同意')
  expect(vi.mocked(sendConsent).mock.calls).toEqual([[false]])
  expect(vi.mocked(logout).mock.calls).toEqual(success ? [[true]] : [])
  expect(vi.mocked(relaunch).mock.calls).toEqual(success ? [['/pages/login']] : [])
  expect(popup.emitted('update:modelValue')).toEqual(success ? [[false]] : undefined)
})
