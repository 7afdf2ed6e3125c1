import { dayOf } from '@/common/dates'
import type { ParseNode } from '../api'
import { child, childrenOf, fieldText, measureOf, readTree, textOf } from '../tree'
import type { EvaluationRecord, LesionKind } from './api'
import {
  answerOf,
  diameterNode,
  evidenceOf,
  LESION_KINDS,
  lesionList,
  positionNode,
  positionText,
  sectionOf,
  titleOf,
} from './nodes'

export interface Line {
  label: string
  value: string
}

interface Findings {
  /** The conclusion and the sum of diameters, as far as they are given. */
  summary: Line[]
  lesions: Line[][]
  /** Whether anything was recorded. If not, the section is empty and its pictures are not shown. */
  hasContent: boolean
  /** The question about new lesions has no answer. The section then shows the empty state. */
  unanswered?: boolean
}

const line = (label: string, value: string): Line[] => (value ? [{ label, value }] : [])

/** A lesion that has vanished measures 0, which is not the same as unmeasured. */
const diameterLine = (lesion: ParseNode): Line => ({
  label: '病灶直径:',
  value: measureOf(diameterNode(lesion)),
})

function stateLine(lesion: ParseNode): Line {
  const fields = childrenOf(lesion)
  return { label: '病灶状态:', value: fields.length > 2 ? textOf(fields[1]) : '' }
}

/** A lesion is numbered by its place in the tree, whichever others are left out. */
function lesionLines(list: ParseNode | undefined, finding: (lesion: ParseNode) => Line) {
  return childrenOf(list).map((lesion, index) => {
    const lines = [
      { label: `病灶位置${index + 1}:`, value: positionText(lesion) },
      finding(lesion),
      { label: '评估方法:', value: fieldText(lesion, '评估方法', '其他') },
    ]
    const isFilled = lines.some(({ value }) => value)
    // An empty list of names still counts as a position.
    return { lines, isFilled, isListed: isFilled || !!positionNode(lesion)?.value }
  })
}

function targetFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionList(section), diameterLine)
  const summary = [
    ...line('评估结论：', answerOf(section)),
    ...line('直径总和：', measureOf(child(section, '直径总和'))),
  ]
  const lesions = all.filter(({ isListed }) => isListed).map(({ lines }) => lines)
  return { summary, lesions, hasContent: summary.length > 0 || all.some(({ isFilled }) => isFilled) }
}

function nonTargetFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionList(section) ?? childrenOf(section)[1], stateLine)
  const summary = line('评估结论：', answerOf(section))
  const lesions = all.filter(({ isListed }) => isListed).map(({ lines }) => lines)
  return { summary, lesions, hasContent: summary.length + lesions.length > 0 }
}

function newFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionList(section) ?? childrenOf(section)[2], diameterLine)
  const answer = fieldText(section, '是否有新病灶')
  const summary = [
    ...line('评估结论:', answer),
    ...line('直径总和:', answer === '无' ? '' : measureOf(child(section, '新病灶直径总和'))),
  ]
  return {
    summary,
    lesions: answer === '有' ? all.filter(({ isFilled }) => isFilled).map(({ lines }) => lines) : [],
    hasContent: summary.length > 0 || all.some(({ isFilled }) => isFilled),
    unanswered: !answer,
  }
}

const FINDINGS = {
  targetLesion: targetFindings,
  nonTargetLesion: nonTargetFindings,
  newTargetLesion: newFindings,
} satisfies Record<LesionKind, unknown>

/** All that the detail page shows. A baseline has neither an overall conclusion nor new lesions. */
export function evaluationDetail(record: EvaluationRecord, isBaseline = false) {
  const [root] = readTree(record)
  const head = [
    { label: '评价日期：', value: dayOf(fieldText(root, '评价日期')) },
    ...(isBaseline ? [] : [{ label: '总体结论：', value: textOf(sectionOf(root, 'overall')) }]),
  ]
  const sections = LESION_KINDS.filter((kind) => !isBaseline || kind !== 'newTargetLesion').map((kind) => {
    const { hasContent, summary, lesions, unanswered } = FINDINGS[kind](sectionOf(root, kind))
    return {
      title: titleOf(kind),
      summary,
      isEmpty: !hasContent || !!unanswered,
      lesions: hasContent ? lesions : [],
      pictures: hasContent ? evidenceOf(record, kind) : [],
    }
  })
  return { head, sections }
}
