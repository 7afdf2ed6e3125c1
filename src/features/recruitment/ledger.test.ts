import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import { monthHeaders } from './ledger'

test.each([
  ['only this year’s month is "本月"', ['2025-12-02', '2024-12-30'], ['本月', '2024-12']],
  [
    'a month goes on across pages',
    ['2025-11-09', '2025-10-09', '2025-10-08', '2025-10-01'],
    ['2025-11', '2025-10'],
  ],
  [
    'a missing time ends its page',
    ['2025-11-09', undefined, '2025-10-08', '2025-09-01'],
    ['2025-11', '2025-09'],
  ],
])('%s', (_, times, headers) => {
  expect(monthHeaders(times, 3, dayjs('2025-12-15')).filter(Boolean)).toEqual(headers)
})
