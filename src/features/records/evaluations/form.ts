import { dayOf, formatDate } from '@/common/dates'
import type { Fault } from '@/runtime/fault'
import type { ParseNode, ParseTemplate } from '../api'
import { childrenOf, textOf } from '../tree'
import type { EvaluationRecord, EvaluationStage, LesionKind } from './api'
import { NA, overallConclusion, PD } from './conclusion'
import {
  answerNode,
  answerOf,
  ASSESSMENTS,
  evidenceOf,
  isShortForm,
  lesionsOf,
  sectionOf,
  titleOf,
  type Assessment,
} from './nodes'
import { optionsOf, positionsIn, type Position } from './positions'

/** What a form starts from and is written over. It never changes while the form is open. */
export interface EvaluationStart {
  patientId: string
  /** Empty for none. */
  stage: EvaluationStage
  /** The tree of the edited record; when adding, of the stage's baseline if that has the sections, else of the template. */
  root: ParseNode
  edited?: EvaluationRecord
  template?: ParseTemplate
}

export interface EvaluationForm {
  day: string
  answers: Record<Assessment, string>
  positions: Position[]
  pictures: Record<LesionKind, string[]>
}

export const followsBaseline = ({ edited, template, stage }: EvaluationStart) =>
  !edited && !template && !!stage.baseline

/** Lesions of a kind that the baseline does not have cannot be assessed. */
const isNotApplicable = (start: EvaluationStart, assessment: Assessment) =>
  (assessment === 'targetLesion' || assessment === 'nonTargetLesion') &&
  followsBaseline(start) &&
  !lesionsOf(sectionOf(start.root, assessment)).length

function optionsFor(root: ParseNode, assessment: Assessment) {
  if (assessment === 'newTargetLesion') return ['有', '无']
  return isShortForm(root) ? [] : optionsOf(answerNode(sectionOf(root, assessment))).map(({ value }) => value)
}

/** The rows that the form shows. */
export const formRows = (start: EvaluationStart) =>
  ASSESSMENTS.filter((assessment) => !isNotApplicable(start, assessment)).map((assessment) => ({
    assessment,
    title: titleOf(assessment),
    options: optionsFor(start.root, assessment),
  }))

function startingAnswer(start: EvaluationStart, assessment: Assessment) {
  const { root, edited, template } = start
  if (template) return ''
  const section = sectionOf(root, assessment)
  if (!edited && assessment !== 'overall') return isNotApplicable(start, assessment) ? NA : ''
  if (assessment === 'newTargetLesion' && section) return answerOf(section) === '有' ? '有' : '无'
  return answerOf(section)
}

export function startingForm(start: EvaluationStart, today = formatDate(Date.now())): EvaluationForm {
  const { root, edited } = start
  const answers = {
    targetLesion: startingAnswer(start, 'targetLesion'),
    nonTargetLesion: startingAnswer(start, 'nonTargetLesion'),
    newTargetLesion: startingAnswer(start, 'newTargetLesion'),
    overall: startingAnswer(start, 'overall'),
  }
  return {
    day: edited ? dayOf(textOf(childrenOf(root)[0]) || edited.diagnosisTime) : today,
    answers,
    positions: answers.newTargetLesion === '有' ? positionsIn(sectionOf(root, 'newTargetLesion')) : [],
    pictures: {
      targetLesion: evidenceOf(edited ?? {}, 'targetLesion'),
      nonTargetLesion: evidenceOf(edited ?? {}, 'nonTargetLesion'),
      newTargetLesion: evidenceOf(edited ?? {}, 'newTargetLesion'),
    },
  }
}

/** The overall conclusion follows the other three, until the doctor overrules it. */
export function answered(answers: EvaluationForm['answers'], assessment: Assessment, answer: string) {
  const next = { ...answers, [assessment]: answer }
  return assessment === 'overall' ? next : { ...next, overall: overallConclusion(next) ?? next.overall }
}

/** Why a day is refused. */
export function dayFault(
  day: string,
  { stage: { baseline, endTime }, edited }: Pick<EvaluationStart, 'stage' | 'edited'>,
  today = formatDate(Date.now()),
) {
  // The progression that ends the stage moves its end.
  const isEnd = !!edited && dayOf(edited.diagnosisTime) === dayOf(endTime)
  if (day > today) return '选择时间不能大于当前时间'
  if (day <= dayOf(baseline?.diagnosisTime)) return '评估日期不可早于基线评估日期'
  if (endTime && !isEnd && day > dayOf(endTime)) return '评估日期不可晚于疾病进展日期'
}

/** The first thing that is still missing. */
export function formFault({ day, answers }: EvaluationForm): Fault | undefined {
  if (!day) return { field: 'day', text: '请先选择评价日期' }
  const open = ASSESSMENTS.find((assessment) => !answers[assessment])
  return open && { field: open, text: `请先选择${titleOf(open)}` }
}

// In both, the left button is the one that goes on.
const TAKING_BACK_PROGRESSION = {
  content: '若修改此次评估结论，后续疗效评价数据将受影响，是否继续？',
  cancelText: '继续',
  confirmText: '暂不修改',
}
const SECOND_PROGRESSION = {
  content: '该阶段已有疾病进展的疗效评价，是否仍要添加？',
  cancelText: '仍要添加',
  confirmText: '返回修改',
}

/** What to ask before a save that moves the end of the stage. */
export function progressionPrompt(start: EvaluationStart, { answers }: EvaluationForm) {
  const wasProgression = startingAnswer(start, 'overall') === PD
  if (wasProgression) return answers.overall === PD ? undefined : TAKING_BACK_PROGRESSION
  return start.stage.endTime && answers.overall === PD ? SECOND_PROGRESSION : undefined
}
