import { expect, test } from 'vitest'
import { timeRangeOf } from './timeRange'

test('a range is written with two digits', () => {
  expect(timeRangeOf([9, 5, 0, 18, 0])).toMatchObject({
    showTime: '09:05~18:00',
    time: '09时05分 至 18时00分',
    defTime: [9, 5, 0, 18, 0],
  })
})

test('it may end when it starts, but not before', () => {
  expect(timeRangeOf([9, 0, 0, 9, 0])).toBeDefined()
  expect(timeRangeOf([18, 30, 0, 18, 15])).toBeUndefined()
})
