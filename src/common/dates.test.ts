import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { dateFormat, dateFrom, dayOf, formatDate, formatTime, imDateFormat, momentText } from './dates'

beforeAll(() => void vi.useFakeTimers({ now: new Date('2024-01-13T12:00') }))
afterAll(() => void vi.useRealTimers())

it.each([
  ['2024-01-13T12:30', '刚刚', '刚刚', '12:30'],
  ['2024-01-13T09:05', '2小时前', '2小时前', '09:05'],
  ['2024-01-10T12:00', '3天前', '3天前', '01-10 12:00'],
  ['2024-01-10T11:59', '01-10 11:59', '01-10', '01-10 11:59'],
  ['2023-12-28T09:05', '2023-12-28 09:05', '2023-12-28', '2023-12-28 09:05'],
])('tells the time %s', (text, ...expected) => {
  const time = new Date(text).getTime()
  expect([dateFormat(time), dateFrom(time), imDateFormat(time)]).toEqual(expected)
})

it('shows nothing for a missing time, but now in a chat', () => {
  expect([dateFormat(), dateFrom('soon'), formatDate(undefined), imDateFormat()]).toEqual([
    '',
    '',
    '',
    '12:00',
  ])
})

it.each([
  ['2026-10-02 08:00:00', '2026-10-02'],
  ['2026/10/2', '2026-10-02'],
  ['2026年12月1日', '2026-12-01'],
  ['2026.3', '2026-03'],
  ['三月初 复查', '三月初'],
])('reads the day of %s', (text, day) => {
  expect(dayOf(text)).toBe(day)
})

it.each([
  ['2026-10-02 08:00:00', '2026-10-02 08:00'],
  [String(new Date('2026-10-02T08:00').getTime()), '2026-10-02 08:00'],
  ['2026-10-02', '2026-10-02'],
  ['2026/10/2', '2026/10/2'],
  ['12-29 14:05', '12-29 14:05'],
  ['今天 14:05', '今天 14:05'],
  ['2026年10月2日 08:00', '2026年10月2日 08:00'],
  ['2026-10-02 14:00-15:00', '2026-10-02 14:00-15:00'],
])('shows the moment %s as %s', (time, text) => expect(momentText(time)).toBe(text))

it('fills a pattern', () => {
  const time = new Date('2023-04-05T16:07:08.009')
  expect(formatDate(time, 'YYYY-MM-DD HH:mm:ss')).toBe('2023-04-05 16:07:08')
  expect(formatDate(String(time.getTime()))).toBe('2023-04-05')
})

it('writes durations', () => {
  expect([3725, 125.9, 0, -1, NaN].map(formatTime)).toEqual([
    '01:02:05',
    '02:05',
    '00:00',
    '00:00:00',
    '00:00:00',
  ])
})
