import type { ParseNode, SelectItem } from '../api'
import { listOf } from '../tree'
import { lesionsOf, positionNode } from './nodes'

/**
 * The position of a new lesion: the name of its site, then that of the part if the site has parts. Names may hold a "-"
 * themselves.
 */
export type Position = string[]

export interface Site {
  label: string
  parts: { label: string; position: Position }[]
}

/** A position as text, for its chip and to compare positions. If site and part have the same name, it appears once. */
export const positionLabel = (position: Position) => position.join('-').replace(/^(.+)-\1$/, '$1')

export const isAmong = (positions: readonly Position[], position: Position) =>
  positions.some((other) => positionLabel(other) === positionLabel(position))

export const without = (positions: readonly Position[], position: Position) =>
  positions.filter((other) => !isAmong([position], other))

export const positionOf = (lesion: ParseNode): Position => listOf(positionNode(lesion)).slice(0, 2)

/** The positions of a section's lesions, each once. */
export const positionsIn = (section: ParseNode | undefined) =>
  lesionsOf(section)
    .map(positionOf)
    .filter((position, index, all) => position.length && !isAmong(all.slice(0, index), position))

/** The options of a record's field, whether the template gives them as texts or as objects. */
export const optionsOf = (node: ParseNode | undefined): SelectItem[] =>
  (node?.selectItems ?? []).map((item) => (typeof item === 'string' ? { value: item } : item))

/**
 * The sites from which the doctor chooses the positions of new lesions. The first lesion in the tree carries them for
 * all. A site without parts is its own only part.
 */
export function sitesIn(section: ParseNode | undefined): Site[] {
  return optionsOf(positionNode(lesionsOf(section)[0])).map(({ label, value, selectItems }) => ({
    label: label ?? value,
    parts: (selectItems?.length ? selectItems : [{ label: value, value }]).map((part) => ({
      label: part.label ?? part.value,
      position: [...new Set([value, part.value])],
    })),
  }))
}
