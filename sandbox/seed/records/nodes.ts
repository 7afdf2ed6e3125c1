import type { ParseNode } from '@/features/records/api'
import { dateText, daysAgo } from '../dates'

// The words in which seeds write parse trees.

export const field = (title: string, value: ParseNode['value'], ...children: ParseNode[]): ParseNode => ({
  title,
  controlType: Array.isArray(value) ? 'CheckBox' : 'Text',
  value,
  ...(children.length && { children }),
})

export const measure = (title: string, value: ParseNode['value'], unit: string): ParseNode => ({
  ...field(title, value),
  units: [unit],
  unitValue: unit,
})

/** A date so many days ago; unanswered without a number. */
export const dayField = (title: string, days?: number) =>
  field(title, days === undefined ? '' : `${dateText(daysAgo(days))} 00:00:00`)

/** A choice whose answer asks for a further one. */
export const cascade = (title: string, value: string, further?: string): ParseNode => ({
  ...field(title, value, field(value, further ?? '')),
  controlType: 'Cascader',
})

const parent =
  (controlType: ParseNode['controlType']) =>
  (title: string, ...children: ParseNode[]): ParseNode => ({ title, controlType, children })

export const heading = parent('Text')

/** Holds nodes together without a row of its own. */
export const group = parent('None')

/** One entry of a repeated group. */
export const block = parent('MultiBlock')
