import { mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { openPage } from '@/runtime/navigation'
import DragButton from './DragButton.vue'

vi.mock('@/runtime/navigation')
beforeEach(() => void vi.resetAllMocks())

it('opens its web page under the plain caption, or the feedback page without one', async () => {
  const props = { mTitle: '规则<br>说 明<b>', url: 'https://a.test/rule', userId: 'u1' }
  const rules = mount(DragButton, { props })
  expect(rules.find('b').exists()).toBe(false)
  await rules.get('button').trigger('click')
  await mount(DragButton).get('button').trigger('click')
  const [web, feedback] = vi.mocked(openPage).mock.calls.map(([address]) => decodeURIComponent(address ?? ''))
  expect(web).toContain('title=规则说明b&src=https://a.test/rule?userId=u1&env=')
  expect(feedback).toBe('/pages/user/feedback')
})

it.each([
  [0, 0],
  [300, 305],
])('let go at x %i it rests at %i, and opens nothing', async (clientX, x) => {
  const onUpdatePos = vi.fn()
  const button = mount(DragButton, { attrs: { onUpdatePos } }).get('button')
  button.element.setPointerCapture = vi.fn()
  await button.trigger('pointerdown', { isPrimary: true, clientX: 150, clientY: 600 })
  await button.trigger('pointermove', { isPrimary: true, clientX, clientY: 200 })
  await button.trigger('pointerup')
  await button.trigger('click')
  expect(onUpdatePos).toHaveBeenCalledExactlyOnceWith({ x, y: 200 })
  expect(openPage).not.toHaveBeenCalled()
})
