import { expect, test } from 'vitest'
import type { DisplayRule, FormItem } from './api'
import { applyDisplayRules, firstAnswer, numbered, suggestedReply } from './items'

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

const GRADES = [
  { label: 'mild', value: 'mild', replyContent: 'go on' },
  { label: 'severe', value: 'severe', replyContent: 'stop' },
  { label: 'worst', value: 'worst', replyContent: 'stop' },
  { label: 'unsure', value: 'unsure' },
]

test.each([
  ['RadioButton', 'mild', 'go on'],
  ['RadioButton', 'other', ''],
  ['CheckBox', 'severe', 'stop'],
  ['CheckBox', 'severe；worst', 'stop'],
  ['CheckBox', 'mild；severe', ''],
  ['CheckBox', 'mild；unsure', ''],
  ['CheckBox', '', ''],
])('a %s answered with "%s" is called so, and suggests "%s"', (type, answer, reply) => {
  const ticked = GRADES.map((option) => ({ ...option, selected: answer.split('；').includes(option.label) }))
  const first =
    type === 'CheckBox' ? { type, selectItems: ticked } : { type, value: answer, selectItems: GRADES }
  expect(firstAnswer([first])).toBe(answer)
  expect(suggestedReply([first])).toBe(reply)
})
