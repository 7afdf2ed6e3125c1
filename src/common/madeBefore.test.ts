import { expect, test, vi } from 'vitest'
import { madeBefore } from './madeBefore'

const SENT = { name: '甲沟炎', grade: 2, note: '' }
const stored = { id: '1', name: '甲沟炎', grade: '2' }
const other = { id: '2', name: '甲沟炎', grade: 3 }

test.each([
  ['the same again', [other, stored], SENT, true, []],
  ['a correction', [other, stored], { ...SENT, grade: 4 }, true, ['1']],
  ['what is not there', [other], SENT, undefined, []],
  ['one of two alike', [stored, { ...stored, id: '3' }], { ...SENT, grade: 4 }, undefined, []],
  ['a list that did not come', undefined, SENT, undefined, []],
])('after a lost reply, %s', async (_, rows, model, hasArrived, updated) => {
  const update = vi.fn(async () => ({ success: true }))
  const ask = madeBefore({ rows: async () => rows, model, unanswered: SENT, update })
  expect(await ask()).toBe(hasArrived)
  expect(update.mock.calls.flat()).toEqual(updated)
})
