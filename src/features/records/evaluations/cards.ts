import type { ParseNode } from '../api'
import { child, childrenOf, fieldText, measureOf, readTree, textOf } from '../tree'
import type { EvaluationRecord } from './api'
import {
  answerOf,
  assessmentKindOf,
  isShortForm,
  lesionsOf,
  picturesOf,
  positionText,
  sectionOf,
  assessmentTitle,
} from './nodes'

const UNASSESSED = '未评估'
const CARD_PICTURES = 3

export interface EvaluationLine {
  title: string
  /** The text next to the title, such as an assessment's answer; never empty. */
  value: string
  isOverall: boolean
}

/** What the card of an evaluation shows, in the evaluation tab and in the overview. */
export interface EvaluationCard {
  record: EvaluationRecord
  /** The overall conclusion; empty if there is none. */
  totalConclusion: string
  lines: EvaluationLine[]
  pictures: string[]
}

const positionsIn = (lesions: ParseNode[]) => lesions.map(positionText).filter(Boolean)

function newLesionsText(section: ParseNode) {
  const answer = answerOf(section) || fieldText(section, '评估结论')
  if (answer === '有') return positionsIn(lesionsOf(section)).join(', ') || answer
  return answer === '无' ? answer : ''
}

function lineOf(node: ParseNode, assessment = assessmentKindOf(node)): EvaluationLine {
  const value = assessment === 'newTargetLesion' ? newLesionsText(node) : answerOf(node)
  return {
    title: assessment ? assessmentTitle(assessment) : (node.title ?? ''),
    value: value || UNASSESSED,
    isOverall: assessment === 'overall',
  }
}

/** The lines on the card of a baseline. It assesses nothing, but says where the lesions are. */
const baselineLines = (record: EvaluationRecord): EvaluationLine[] =>
  baselineSummary(record).map(({ title, position, diameter }) => ({
    title,
    value: diameter ? `${position}（直径总和${diameter}）` : position,
    isOverall: false,
  }))

/** The card for one root node of an evaluation. Without a node, it has only the record's day and pictures. */
function evaluationCard(record: EvaluationRecord, root?: ParseNode): EvaluationCard {
  const answers = isShortForm(root)
    ? [lineOf(sectionOf(root, 'targetLesion') ?? {}, 'targetLesion')]
    : childrenOf(root)
        .slice(1)
        .map((node) => lineOf(node))
  const found = answers.every(({ value }) => value === UNASSESSED) ? baselineLines(record) : []
  const lines = found.length ? found : answers
  return {
    record,
    totalConclusion: textOf(sectionOf(root, 'overall')),
    lines: lines.filter(({ title }) => title),
    pictures: picturesOf(record).slice(0, CARD_PICTURES),
  }
}

/** The cards of the given evaluations: one for each root node, and at least one for each record. */
export const evaluationCards = (records: readonly EvaluationRecord[]) =>
  records.flatMap((record) => {
    const cards = readTree(record).map((root) => evaluationCard(record, root))
    return cards.length ? cards : evaluationCard(record)
  })

/** The target and non-target lesions of a baseline, as far as they have positions. */
export function baselineSummary(baseline: EvaluationRecord) {
  return readTree(baseline)
    .flatMap(childrenOf)
    .flatMap((section) => {
      const kind = assessmentKindOf(section)
      const position = positionsIn(childrenOf(section).flatMap(childrenOf)).join('，')
      if (!position || (kind !== 'targetLesion' && kind !== 'nonTargetLesion')) return []
      return { title: assessmentTitle(kind), position, diameter: measureOf(child(section, '直径总和')) }
    })
}
