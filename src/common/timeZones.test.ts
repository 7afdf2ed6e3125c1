import { afterEach, expect, test, vi } from 'vitest'
import { formatDate, hospitalTime, hospitalZone } from './dates'

const phoneIn = (zone: string) => vi.stubEnv('TZ', zone)
afterEach(() => void vi.unstubAllEnvs())

// New York goes over to summer time at 07:00 UTC on March 10, and back at 06:00 UTC on November 3.
test.each([
  ['UTC', '2024-01-13T03:50Z', '2024-01-13 11:50'],
  ['America/New_York', '2024-03-09T23:30Z', '2024-03-10 07:30'],
  ['America/New_York', '2024-03-10T07:30Z', '2024-03-10 15:30'],
  ['America/New_York', '2024-11-02T22:30Z', '2024-11-03 06:30'],
  ['America/New_York', '2024-11-03T06:30Z', '2024-11-03 14:30'],
])('in %s, %s is shown as the hospital’s %s', (zone, moment, text) => {
  phoneIn(zone)
  const time = Date.parse(moment)
  expect(formatDate(time, 'YYYY-MM-DD HH:mm')).toBe(text)
  expect(hospitalTime(time).diff(text, 'minute')).toBe(0)
})

test.each([
  ['Asia/Shanghai', ''],
  ['Asia/Singapore', ''],
  ['Asia/Tokyo', '北京时间 '],
])('on a phone in %s, "%s" stands before the hospital’s time', (zone, text) => {
  phoneIn(zone)
  expect(hospitalZone()).toBe(text)
})
