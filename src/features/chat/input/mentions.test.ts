import { expect, test } from 'vitest'
import { withoutBrokenNames } from './mentions'

const picked = [
  { value: 'a', name: '王明' },
  { value: 'b', name: '王明华' },
]

// "|" is the cursor.
test.each([
  ['请@王明看', '请@王|看', '请|看'],
  ['请@王明看', '请@王明|', undefined],
  ['请@王明看', '|@王明看', undefined],
  ['请@王明看', '请@王明先|看', undefined],
  ['请@王明看', '请@王小|明看', '请小|看'],
  ['@@王明', '@|王明', '@|'],
  ['@@王明', '|@王明', undefined],
  ['@王明华好', '@王明|好', '|好'],
  ['@王明@王明华好', '@王|华好', '|好'],
  ['请@王明看', '|', undefined],
])('"%s" edited to "%s" becomes %s', (before, edited, left) => {
  const kept = withoutBrokenNames(before, edited.replace('|', ''), edited.indexOf('|'), picked)
  expect(kept && `${kept.text.slice(0, kept.cursor)}|${kept.text.slice(kept.cursor)}`).toBe(left)
})
