import { getUnit } from '@/common/clinicalText'
import type { LabResult } from '@/common/results/labResults'
import { unitText } from '@/common/results/labUnits'
import { answerWithUnit } from '@/common/results/measures'
import type { Sex } from '@/features/patients/api'
import type { ParseNode, PatientMedicalRecord } from '../api'
import { shownTree } from '../survival/survival'
import { childrenOf, fieldText, readTree, someNode, textOf } from '../tree'
import { LAB_PANELS } from './inspections'
import { labResultOf, ofSex } from './labItem'
import { IMAGING_TEMPLATES, shapeImagingTree, shapeLabTree, tidyTree, type ShapedNode } from './templateTrees'

/** A line of a record on its detail page. A heading has a label alone, a field also a value. */
export interface RecordLine {
  label: string
  value?: string
  /** The laboratory's result, for a line about a lab item. In a table row the qualitative result follows. */
  result?: LabResult
  qualitative?: string
  /** A text after the label which says that the server is still preparing the data. */
  note?: string
}

/** What the detail page draws for one node of a record's tree, and for its children. */
export interface RecordRow {
  level: number
  area?: 'block' | 'group'
  lines: RecordLine[]
  children: RecordRow[]
}

const DATE = /^\d{4}[-/]\d{2}[-/]\d{2}([ T]\d{2}:\d{2}(:\d{2})?)?$/

export function formatValue(node: ParseNode): string {
  const text = textOf(node)
  return DATE.test(text) ? text.slice(0, 10) : text || '--'
}

const withUnit = (node: ParseNode) => answerWithUnit(formatValue(node), unitText(getUnit(node)))
const unitIfAnswered = (node: ParseNode) => (textOf(node) ? withUnit(node) : '--')

function plainLine(node: ParseNode): RecordLine | undefined {
  if (!node.title) return undefined
  return { label: node.title, value: 'value' in node ? withUnit(node) : undefined }
}

function cascadeLine(node: ParseNode): RecordLine | undefined {
  const further = childrenOf(node).filter(({ title }) => title === node.value)
  const value = [withUnit(node), ...further.map(textOf)].join(' ').trim()
  return node.title ? { label: node.title, value } : undefined
}

interface Renderer {
  shape(roots: ParseNode[]): ShapedNode[]
  /** The line for a node of a record's tree. Cascading choices do not come here. */
  line(node: ShapedNode, level: number, parent?: ShapedNode): RecordLine | undefined
}

const GENERIC: Renderer = {
  shape: (roots) => roots,
  line(node, _level, parent) {
    if (node.controlType === 'None') return undefined
    // Some lab items have only a qualitative result.
    const isResult = node.title === (fieldText(parent, '检查结果') ? '检查结果' : '定性结果')
    if (!node.title || !isResult || !textOf(node)) return plainLine(node)
    return { label: node.title, result: { ...labResultOf(parent), value: textOf(node), unit: getUnit(node) } }
  },
}

const LAB: Renderer = {
  shape: shapeLabTree,
  line({ cells, ...node }) {
    if (!cells || !node.title) return plainLine(node)
    return { ...cells, label: node.title, result: { ...cells.result, title: node.title, inPanel: true } }
  },
}

const IMAGING: Renderer = {
  shape: shapeImagingTree,
  line(node, level) {
    if (!node.title && !textOf(node)) return undefined
    const isField = level > 0 && ('value' in node || node.controlType !== 'MultiBlock')
    return { label: node.title ?? '', value: isField ? unitIfAnswered(node) : undefined }
  },
}

function rendererOf(template = '') {
  if (LAB_PANELS.includes(template)) return LAB
  return IMAGING_TEMPLATES.includes(template) ? IMAGING : GENERIC
}

function areaOf({ controlType, invisible }: ShapedNode, renderer: Renderer): RecordRow['area'] {
  if (controlType === 'None') return 'group'
  return controlType === 'MultiBlock' && !(invisible && renderer === IMAGING) ? 'block' : undefined
}

const isInShortForm = ({ emphasize, existValue }: ParseNode) => !!emphasize || !!existValue

/** A record's whole tree as the detail page draws it. */
export function recordRows(record: PatientMedicalRecord, sex?: Sex): RecordRow[] {
  const renderer = rendererOf(record.parseTemplateName)
  const isSurvival = record.patientMedicalType === 'DeathCertificate'
  const tree = readTree(record).map((root) => (isSurvival ? shownTree(root) : root))
  // The server may also write the marks and set none of them.
  const isShortForm = record.parseResult?.includes('emphasize') && someNode(tree, isInShortForm)

  function lineOf(node: ShapedNode, level: number, parent?: ShapedNode): RecordLine | undefined {
    if (!node.controlType || node.invisible) return undefined
    if (isShortForm && !isInShortForm(node)) return undefined
    const line = node.controlType === 'Cascader' ? cascadeLine(node) : renderer.line(node, level, parent)
    if (!line) return undefined
    if (renderer === GENERIC) return node.loadingField ? { label: line.label, note: '数据更新中...' } : line
    return level === 0 && record.loading ? { ...line, note: '完整数据更新中...' } : line
  }

  const rowsOf = (nodes: ShapedNode[], level: number, parent?: ShapedNode): RecordRow[] =>
    nodes.flatMap((node) => {
      const collected = node.collected?.map((line) => ({
        label: line.title ?? '',
        value: unitIfAnswered(line),
      }))
      const lines = [lineOf(node, level, parent) ?? [], collected ?? []].flat()
      const children = node.controlType === 'Cascader' ? [] : rowsOf(node.children ?? [], level + 1, node)
      return lines.length || children.length ? { level, area: areaOf(node, renderer), lines, children } : []
    })

  return rowsOf(renderer.shape(tidyTree(ofSex(sex, tree))), 0)
}
