import { getUnit } from '@/common/clinicalText'
import type { LabResult } from '@/common/results/labResults'
import type { ParseNode } from '../api'
import { childrenOf, hasChildren, measureOf, textOf } from '../tree'
import { TUMOUR_MARKERS } from './inspections'
import { labResultOf } from './labItem'

// Functions that reshape the trees of certain record templates before the detail page draws them.

/** A node of a record's tree, with how the detail page draws it. */
export interface ShapedNode extends ParseNode {
  children?: ShapedNode[] | null
  /** Whether the node has no row of its own. Its children keep theirs. */
  invisible?: boolean
  /** The two results of a lab item. They are drawn as one table row in place of the item's fields. */
  cells?: { result: LabResult; qualitative: string }
  /** The lines that a repeated block takes over from the siblings that describe it. */
  collected?: ParseNode[]
}

type Shape = (node: ShapedNode, depth: number, siblings: ShapedNode[]) => ShapedNode

function reshape(nodes: ShapedNode[], shape: Shape, depth = 0): ShapedNode[] {
  return nodes.map((node) => {
    const shaped = shape(node, depth, nodes)
    return { ...shaped, children: reshape(shaped.children ?? [], shape, depth + 1) }
  })
}

const isTitled = (node: ParseNode | undefined, titles: string[]) => titles.includes(node?.title ?? '')

const RESULT_TITLES = ['检查结果', '定性结果']
const TABLE_ROOTS = ['血常规', '血生化', '甲状腺功能', '尿常规', '免疫学检测']

/** Puts a lab item's result and qualitative result into one table row. Its other fields follow below. */
function tableRow(node: ShapedNode, fields: ParseNode[]): ShapedNode {
  if (!fields.some((field) => isTitled(field, RESULT_TITLES))) return node
  const result = fields.find(({ title }) => title === '检查结果') ?? fields[0]
  const word = fields.find((field) => field !== result && field.title === '定性结果')
  const cells = {
    result: { ...labResultOf(node), value: textOf(result), unit: getUnit(result) },
    qualitative: `${textOf(word)} ${getUnit(word)}`.trim() || '--',
  }
  return { ...node, children: fields.filter((field) => field !== result && field !== word), cells }
}

const labItem: Shape = (node, depth) => (depth >= 2 ? tableRow(node, childrenOf(node)) : node)

const markerItem: Shape = (node, depth) => {
  if (depth === 1) return { ...node, invisible: true }
  if (depth !== 2 || !hasChildren(node)) return node
  const [name, ...fields] = childrenOf(node)
  const row = tableRow(node, fields)
  return { ...row, title: (row.cells && textOf(name)) || node.title }
}

export function shapeLabTree(roots: ParseNode[]): ShapedNode[] {
  if (roots[0]?.title === TUMOUR_MARKERS) return reshape(roots, markerItem)
  return isTitled(roots[0], TABLE_ROOTS) ? reshape(roots, labItem) : roots
}

export const IMAGING_TEMPLATES = ['CT', 'MRI']
const HIDDEN_GROUPS = ['肿瘤情况', '淋巴结肿大', '淋巴结转移', '远处转移', '小结节情况']

const isBlock = (node: ParseNode) => node.controlType === 'MultiBlock'
const belongTogether = (a: ParseNode, b: ParseNode) =>
  a.blockIndex != null && a.blockIndex === b.blockIndex && isBlock(a) !== isBlock(b)

/**
 * Adds to a block the rows of the siblings with the same `blockIndex`. If one of them says "no", the block's own
 * children are left out.
 */
const collectIntoBlocks: Shape = (node, _depth, siblings) => {
  const partners = siblings.filter((sibling) => belongTogether(node, sibling))
  if (!partners.length) return node
  if (!isBlock(node)) {
    return {
      ...node,
      invisible: true,
      children: childrenOf(node).map((row) => ({ ...row, invisible: true })),
    }
  }
  const collected = partners.flatMap((partner) => [partner, ...childrenOf(partner).filter(measureOf)])
  const isDenied = collected.some((line) => ['无', '否'].includes(textOf(line)))
  return { ...node, collected, children: isDenied ? [] : node.children }
}

const hideImagingHeadings: Shape = (node, depth) => {
  if (depth === 2 && isTitled(node, HIDDEN_GROUPS)) return { ...node, invisible: true }
  if (depth !== 3 || node.title !== '大小') return node
  const children = childrenOf(node).map((size, index) => (index ? { ...size, title: '' } : size))
  return { ...node, invisible: true, children }
}

export function shapeImagingTree(roots: ParseNode[]): ShapedNode[] {
  if (!isTitled(roots[0], IMAGING_TEMPLATES)) return roots
  return reshape(reshape(roots, collectIntoBlocks), hideImagingHeadings)
}

type Prune = (node: ParseNode) => ParseNode

const below =
  (title: string, prune: Prune): Prune =>
  (node) => ({
    ...node,
    children: childrenOf(node).map((next) => (next.title === title ? prune(next) : next)),
  })

const keepChosen = (node: ParseNode, ...titles: string[]): ParseNode => ({
  ...node,
  children: childrenOf(node).filter((next) => isTitled(next, [textOf(node), ...titles])),
})

const pruneMutation: Prune = (type) => below('位点名称', keepChosen)(keepChosen(type, '位点名称'))
const pruneGenes = below('基因', below('基因名称', below('突变类型', pruneMutation)))

/**
 * Tidies the tree of any record. Removes the options of an older gene test that were not chosen, and shows an empty
 * coded field as a field, not as a heading.
 */
export function tidyTree(roots: ParseNode[]): ParseNode[] {
  const pruned = roots.map((root) => (root.title === '基因检测' ? pruneGenes(root) : root))
  return reshape(pruned, (node, depth) => ({
    ...node,
    ...(node.title === '选择侵及部位' && { title: '侵及情况' }),
    ...(depth === 1 && node.fieldCode && !textOf(node) && { value: '--' }),
  }))
}
