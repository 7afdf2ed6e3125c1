import type { ParseNode } from '@/features/records/api'
import { dateText, daysAgo } from '../dates'

// Functions that make the nodes of a medical record's tree, for the seeds to write whole trees.

export const field = (title: string, value: ParseNode['value'], ...children: ParseNode[]): ParseNode => ({
  title,
  controlType: Array.isArray(value) ? 'CheckBox' : 'Text',
  value,
  ...(children.length && { children }),
})

/** A node whose value has a unit. */
export const measure = (title: string, value: ParseNode['value'], unit: string): ParseNode => ({
  ...field(title, value),
  units: [unit],
  unitValue: unit,
})

/** A node with a date so many days ago; unanswered without a number. */
export const dayField = (title: string, days?: number) =>
  field(title, days === undefined ? '' : `${dateText(daysAgo(days))} 00:00:00`)

/** A node with a choice that asks for a further one. */
export const cascade = (title: string, value: string, further?: string): ParseNode => ({
  ...field(title, value, field(value, further ?? '')),
  controlType: 'Cascader',
})

const parent =
  (controlType: ParseNode['controlType']) =>
  (title: string, ...children: ParseNode[]): ParseNode => ({ title, controlType, children })

export const heading = parent('Text')

/** A node that holds others together, without a row of its own on the screen. */
export const group = parent('None')

/** A node for one entry of a repeated group, such as one of several drugs. */
export const block = parent('MultiBlock')
