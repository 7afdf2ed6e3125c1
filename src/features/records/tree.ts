import { getUnit } from '@/common/clinicalText'
import { dayOf } from '@/common/dates'
import { isRecord, parseJson } from '@/common/json'
import { answerWithUnit } from '@/common/results/measures'
import type { Attachment, ParseNode, PatientMedicalRecord } from './api'

function nodesIn(list: unknown[]): ParseNode[] {
  return list.filter(isRecord).map((node) => {
    if (node.children == null) return node
    return { ...node, children: Array.isArray(node.children) ? nodesIn(node.children) : [] }
  })
}

/** The root nodes of a record; none when its tree is missing or broken. Unknown members are kept. */
export function readTree({ parseResult }: Pick<PatientMedicalRecord, 'parseResult'>): ParseNode[] {
  const roots = parseJson(parseResult)
  return Array.isArray(roots) ? nodesIn(roots) : []
}

/** The text of a record's row if none of its content could be read. */
export const unreadableText = ({ loading }: Pick<PatientMedicalRecord, 'loading'>) =>
  loading ? '数据更新中' : '内容无法显示'

/** A record's day. If the date on the sheet could not be read, the day of its upload. */
export const dayText = ({
  diagnosisTime,
  createTime,
}: Pick<PatientMedicalRecord, 'diagnosisTime' | 'createTime'>) =>
  diagnosisTime || `日期未识别${createTime ? `（${dayOf(createTime)}上传）` : ''}`

export const childrenOf = (node: ParseNode | undefined) => node?.children ?? []

export const hasChildren = (node: ParseNode | undefined) => childrenOf(node).length > 0

/** The first child node that has one of these titles. Older records use the later titles. */
export function child(node: ParseNode | undefined, ...titles: string[]): ParseNode | undefined {
  return childrenOf(node).find(({ title }) => title !== undefined && titles.includes(title))
}

/**
 * Whether any node of a tree passes the test. Don't search the JSON text for a title instead: it may be written in
 * escapes.
 */
export const someNode = (nodes: ParseNode[], test: (node: ParseNode) => boolean): boolean =>
  nodes.some((node) => test(node) || someNode(childrenOf(node), test))

/** A node's answer as text, a list joined by ",". Empty without one; a measured 0 is "0". */
export const textOf = (node: ParseNode | undefined) => String(node?.value ?? '')

/** The answer of the first child that has one of these titles. */
export const fieldText = (node: ParseNode | undefined, ...titles: string[]) => textOf(child(node, ...titles))

/** A node's answers: those of a multiple choice, or its only one. */
export const listOf = (node: ParseNode | undefined) => [node?.value ?? []].flat().map(String).filter(Boolean)

/** The answer followed by its unit, such as "60Gy"; empty without an answer. */
export const measureOf = (node: ParseNode | undefined) =>
  textOf(node) && answerWithUnit(textOf(node), getUnit(node))

/** The child node for the chosen option. It holds the further questions that this option leads to. */
export const chosenOption = (node: ParseNode | undefined) =>
  textOf(node) ? child(node, textOf(node)) : undefined

/** The answers of a cascading choice, from the top down. */
export function cascadeOf(node: ParseNode | undefined): string[] {
  return textOf(node) ? [textOf(node), ...cascadeOf(chosenOption(node))] : []
}

/** The picture addresses of an upload, or of a record, whose list is JSON text. */
export function picturesOf({ attachment }: { attachment?: string | Attachment[] }): string[] {
  const list = typeof attachment === 'string' ? parseJson<Attachment[]>(attachment) : attachment
  return Array.isArray(list) ? list.flatMap((file) => (file?.type === 'Picture' && file.picture) || []) : []
}
