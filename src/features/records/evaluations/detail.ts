import { dayOf } from '@/common/dates'
import type { ParseNode } from '../api'
import { child, childrenOf, fieldText, measureOf, readTree, textOf } from '../tree'
import type { EvaluationRecord, LesionKind } from './api'
import {
  answerOf,
  diameterNode,
  assessmentPictures,
  LESION_KINDS,
  lesionListNode,
  positionNode,
  positionText,
  sectionOf,
  assessmentTitle,
} from './nodes'

export interface DetailLine {
  label: string
  value: string
}

interface Findings {
  /** The conclusion and the sum of diameters, as far as they are given. */
  summary: DetailLine[]
  lesions: DetailLine[][]
  /**
   * Whether anything was recorded about this kind of lesion. If not, the section is empty and its pictures are not
   * shown.
   */
  hasContent: boolean
  /** Whether the question about new lesions has no answer. The section then shows the empty state. */
  unanswered?: boolean
}

const line = (label: string, value: string): DetailLine[] => (value ? [{ label, value }] : [])

/** The line with a lesion's diameter. A lesion that has vanished measures 0, which is not the same as unmeasured. */
const diameterLine = (lesion: ParseNode): DetailLine => ({
  label: '病灶直径:',
  value: measureOf(diameterNode(lesion)),
})

function stateLine(lesion: ParseNode): DetailLine {
  const fields = childrenOf(lesion)
  return { label: '病灶状态:', value: fields.length > 2 ? textOf(fields[1]) : '' }
}

/** The lines about each lesion. A lesion is numbered by its place in the tree, even if others are left out. */
function lesionLines(list: ParseNode | undefined, finding: (lesion: ParseNode) => DetailLine) {
  return childrenOf(list).map((lesion, index) => {
    const lines = [
      { label: `病灶位置${index + 1}:`, value: positionText(lesion) },
      finding(lesion),
      { label: '评估方法:', value: fieldText(lesion, '评估方法', '其他') },
    ]
    const isFilled = lines.some(({ value }) => value)
    // A lesion is listed if it has a position, even one that is an empty list of names.
    return { lines, isFilled, isListed: isFilled || !!positionNode(lesion)?.value }
  })
}

function targetFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionListNode(section), diameterLine)
  const summary = [
    ...line('评估结论：', answerOf(section)),
    ...line('直径总和：', measureOf(child(section, '直径总和'))),
  ]
  const lesions = all.filter(({ isListed }) => isListed).map(({ lines }) => lines)
  return { summary, lesions, hasContent: summary.length > 0 || all.some(({ isFilled }) => isFilled) }
}

function nonTargetFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionListNode(section) ?? childrenOf(section)[1], stateLine)
  const summary = line('评估结论：', answerOf(section))
  const lesions = all.filter(({ isListed }) => isListed).map(({ lines }) => lines)
  return { summary, lesions, hasContent: summary.length + lesions.length > 0 }
}

function newFindings(section: ParseNode | undefined): Findings {
  const all = lesionLines(lesionListNode(section) ?? childrenOf(section)[2], diameterLine)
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

/** All that the detail page of an evaluation shows. A baseline has neither an overall conclusion nor new lesions. */
export function evaluationDetail(record: EvaluationRecord, isBaseline = false) {
  const [root] = readTree(record)
  const head = [
    { label: '评价日期：', value: dayOf(fieldText(root, '评价日期')) },
    ...(isBaseline ? [] : [{ label: '总体结论：', value: textOf(sectionOf(root, 'overall')) }]),
  ]
  const sections = LESION_KINDS.filter((kind) => !isBaseline || kind !== 'newTargetLesion').map((kind) => {
    const { hasContent, summary, lesions, unanswered } = FINDINGS[kind](sectionOf(root, kind))
    return {
      title: assessmentTitle(kind),
      summary,
      isEmpty: !hasContent || !!unanswered,
      lesions: hasContent ? lesions : [],
      pictures: hasContent ? assessmentPictures(record, kind) : [],
    }
  })
  return { head, sections }
}
