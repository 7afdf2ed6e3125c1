import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import type { EvaluationReminder } from '../evaluationReminder'
import OverviewSwitch from './OverviewSwitch.vue'

enableAutoUnmount(afterEach)
afterEach(() => void vi.useRealTimers())

test('taps on the page reach it, and close the reminder once it can have been read', async () => {
  vi.useFakeTimers()
  const reminder: EvaluationReminder = { visible: true, dismiss: vi.fn(), mute: vi.fn(), evaluate: vi.fn() }
  const bar = mount(OverviewSwitch, {
    props: { title: '病程轴', role: 'doctor', explaining: false, reminder },
    attachTo: document.body,
  })
  const cards = bar.findAll('[aria-pressed]').at(1)
  await cards?.trigger('click')
  expect(reminder.dismiss).not.toHaveBeenCalled()

  await vi.advanceTimersByTimeAsync(1000)
  await cards?.trigger('click')
  expect(reminder.dismiss).toHaveBeenCalledOnce()
  expect(bar.emitted('choose')).toEqual([['病历概览'], ['病历概览']])
})
