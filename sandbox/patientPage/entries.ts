import type { ParseNode, RecordKind } from '@/features/records/api'
import { parseJson } from '../engine/json'
import { recordsOfKind } from '../records'
import type { StoredRecord } from '../seed/records/record'
import type { World } from '../world'

/** One root node of a record's tree, with the record. */
export interface Entry {
  record: StoredRecord
  root: ParseNode
}

/** A patient's records of one kind, without those whose tree is bare or broken. */
export const entriesOf = (world: World, patientId: string, kind: RecordKind): Entry[] =>
  recordsOfKind(world, patientId, kind)
    .flatMap((record) => (parseJson<ParseNode[]>(record.parseResult) ?? []).map((root) => ({ record, root })))
    .filter(({ root }) => root.children?.length)

/** The nodes of a record's tree with one of these titles, at any depth below `node`. */
export const nodesIn = (node: ParseNode | undefined, ...titles: string[]): ParseNode[] =>
  (node?.children ?? []).flatMap((each) => [
    ...(titles.includes(each.title ?? '') ? [each] : []),
    ...nodesIn(each, ...titles),
  ])

/** The answers of the nodes with these titles, each with its unit. A date is cut to its day. */
export const answersIn = (node: ParseNode | undefined, ...titles: string[]) =>
  nodesIn(node, ...titles).flatMap(({ title, value, unitValue }) => {
    const text = [value ?? []].flat().join('-')
    return text ? (title?.endsWith('日期') ? text.slice(0, 10) : text + (unitValue ?? '')) : []
  })

export const answerIn = (node: ParseNode | undefined, ...titles: string[]) =>
  answersIn(node, ...titles)[0] ?? ''
