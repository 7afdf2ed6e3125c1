import { expect, test } from 'vitest'
import type { DisplayRule, FormItem } from './api'
import { applyDisplayRules, numbered, suggestedReply } from './items'

const ANSWERED: FormItem[] = [
  { type: 'ScaleItem', label: 'pain', value: 3 },
  { type: 'ScaleItem', label: 'skipped', value: '' },
  { type: 'CheckBox', label: 'sites', selectItems: [{ label: 'back', selected: true }, { label: 'head' }] },
  { type: 'Input', label: 'hidden', value: 'yes', displayRule: [{ label: 'pain', value: ['9'] }] },
]
const LATER: FormItem = { label: 'later', value: 'yes', displayRule: [{ label: 'pain', value: [] }] }

test.each<[string, boolean, ...DisplayRule[]]>([
  ['a score named as text', true, { label: 'pain', value: ['2', '3'] }],
  ['no answer against a score of 0', false, { label: 'skipped', value: ['0'] }],
  ['a ticked option', true, { label: 'sites', value: ['back'] }],
  ['an unticked option', false, { label: 'sites', value: ['head'] }],
  ['only one of two rules', false, { label: 'pain', value: ['3'] }, { label: 'sites', value: ['head'] }],
  ['an unknown label', false, { label: 'nowhere', value: ['3'] }],
  ['the answer of an item hidden earlier', false, { label: 'hidden', value: ['yes'] }],
  ['the answer of an item hidden later', true, { label: 'later', value: ['yes'] }],
])('a rule on %s shows its item: %s', (_, show, ...displayRule) => {
  const items = applyDisplayRules([...ANSWERED, { label: 'asked', displayRule }, LATER])
  expect(items.at(-2)?.show).toBe(show)
  expect(LATER.value).toBe('yes')
})

test('plain texts take no number', () => {
  const items = ['Text', 'Input', 'Text', 'RadioButton'].map((type) => ({ type }))
  expect(numbered(items).map(({ showIndex }) => showIndex)).toEqual([0, 1, 0, 2])
})

test.each([
  [{ type: 'RadioButton', value: 'a' }, 'for a'],
  [{ type: 'RadioButton', value: 'c' }, ''],
  [{ type: 'CheckBox' }, 'for b'],
])('%o suggests "%s"', (first, reply) => {
  const selectItems = ['a', 'b'].map((label) => ({
    label,
    replyContent: `for ${label}`,
    selected: label === 'b',
  }))
  expect(suggestedReply([{ ...first, selectItems }])).toBe(reply)
})
