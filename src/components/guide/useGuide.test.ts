import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { h } from 'vue'
import { onTestPage } from '@/runtime/testPage'
import type { GuideStep } from './guideStep'
import { useGuide } from './useGuide'
import './CaseRemind.vue'

const STEPS: GuideStep[] = [
  { showID: 'first', showMessage: '第一步', popover: { isReset: true, isNext: true } },
  { showID: 'absent', showMessage: '第二步', popover: { isNext: true } },
  { showID: 'last', showMessage: '第三步', popover: { isDone: true, doneText: '知道啦' } },
]

async function shownAfter(action: () => void) {
  action()
  await vi.advanceTimersByTimeAsync(500)
  await vi.dynamicImportSettled()
  await flushPromises()
  return document.querySelector('[role=dialog]')?.textContent
}

it('walks the steps whose elements are there, once on this phone', async () => {
  vi.useFakeTimers()
  const place = vi
    .spyOn(Element.prototype, 'getBoundingClientRect')
    .mockReturnValue(new DOMRect(0, 0, 40, 40))
  const { result: guide } = onTestPage(
    () => useGuide('quick-home-guide', STEPS),
    () => [h('p', { id: 'first' }), h('p', { id: 'last' })],
  )
  const goOn = () => document.querySelector<HTMLElement>('.main')?.click()

  expect(await shownAfter(guide.start)).toMatch(/第一步.*跳过.*下一步/)
  // Something above has loaded late.
  place.mockReturnValue(new DOMRect(0, 300, 40, 40))
  await shownAfter(() => {})
  expect(document.querySelector<HTMLElement>('.hole')?.style.top).toBe('300px')
  expect(await shownAfter(goOn)).toMatch(/第三步.*知道啦/)
  expect(await shownAfter(goOn)).toBeUndefined()
  expect(await shownAfter(guide.start)).toBeUndefined()
})
