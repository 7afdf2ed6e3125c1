import { expect, test } from 'vitest'
import { postedRecord } from './postedRecord'

const answer = { code: 0, navigateBackDelta: 8888 }

test.each([
  [answer, answer],
  [{ data: answer }, answer],
  [[{ data: [{ data: answer }, { code: 1 }] }], answer],
  [JSON.stringify(answer), answer],
  [{ type: 'message', data: [null, JSON.stringify({ data: JSON.stringify(answer) })] }, answer],
  [{ data: 'ready' }, undefined],
  [{ data: null }, undefined],
])('a page that posts %j says %j', (message, record) => {
  expect(postedRecord(message)).toEqual(record)
})
