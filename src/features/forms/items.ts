import { copyOf } from '@/common/json'
import type { DisplayRule, FormItem } from './api'

const tickedOptions = ({ selectItems = [] }: FormItem) => selectItems.filter(({ selected }) => selected)

const answersOf = (item: FormItem) =>
  item.type === 'CheckBox' ? tickedOptions(item).map(({ label }) => label) : [item.value]

/**
 * Whether an answer to an item is the wanted one. A text equals the number that it reads as. An empty answer equals
 * nothing.
 */
export function isSameAnswer(answer: FormItem['value'], wanted: string | number | undefined) {
  if (answer === undefined || answer === '' || wanted === undefined || wanted === '') return false
  const isNumeric = typeof answer === 'number' || typeof wanted === 'number'
  return isNumeric ? Number(answer) === Number(wanted) : answer === wanted
}

function isMet({ label, value = [] }: DisplayRule, items: FormItem[]) {
  const controlling = items.find((item) => item.label === label)
  const answers = controlling ? answersOf(controlling) : []
  return answers.some((answer) => value.some((wanted) => isSameAnswer(answer, wanted)))
}

/**
 * A copy of a form's items, each with `show`: whether its display rules are met. A hidden item loses its answer, which
 * may hide later ones.
 */
export function applyDisplayRules(formInput: FormItem[]) {
  const items = copyOf(formInput).map((item) => ({ ...item, show: true }))
  for (const item of items) {
    item.show = (item.displayRule ?? []).every((rule) => isMet(rule, items))
    if (item.show) continue
    item.value = ''
    for (const option of tickedOptions(item)) option.selected = false
  }
  return items
}

/** Numbers a form's items for the screen: questions count from 1; a plain text has the number 0. */
export function numbered(items: readonly FormItem[]) {
  let count = 0
  return items.map((item) => ({ ...item, showIndex: item.type === 'Text' ? 0 : ++count }))
}

/**
 * The reply that the form suggests for the answer to its first item. Empty if the ticked options suggest different
 * replies.
 */
export function suggestedReply([first = {}]: FormItem[]) {
  const chosen =
    first.type === 'CheckBox'
      ? tickedOptions(first)
      : first.selectItems?.filter(({ label }) => isSameAnswer(first.value, label))
  const [reply = '', ...others] = new Set(chosen?.map(({ replyContent }) => replyContent))
  return others.length ? '' : reply
}

/** The answer to the first item, by which lists describe a symptom report. */
export function firstAnswer([first = {}]: FormItem[] = []) {
  const answers = first.type === 'CheckBox' ? tickedOptions(first) : [first]
  return answers.map(({ value }) => value).join('；')
}
