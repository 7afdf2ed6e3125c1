import { mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import ReceptionCalendar from './ReceptionCalendar.vue'

test('after midnight the calendar begins with the new day, and with the new month', async () => {
  vi.useFakeTimers({ now: new Date('2026-12-31T23:59:00+08:00') })
  const calendar = mount(ReceptionCalendar, { props: { days: [] } })
  const pastDays = () => calendar.findAll('.van-calendar__day--disabled')
  expect(pastDays()).toHaveLength(30)

  vi.advanceTimersByTime(90_000)
  await nextTick()
  expect(pastDays()).toHaveLength(0)
})
