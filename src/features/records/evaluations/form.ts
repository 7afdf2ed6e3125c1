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
  assessmentPictures,
  isShortForm,
  lesionsOf,
  sectionOf,
  assessmentTitle,
  type Assessment,
} from './nodes'
import { optionsOf, positionsIn, type Position } from './positions'

/** What the form for an evaluation is made from. The save writes the answers into a copy of `root`. */
export interface EvaluationStart {
  patientId: string
  /** The treatment stage of the evaluation; an empty object if there is none. */
  stage: EvaluationStage
  /**
   * The tree that the form fills in: that of the edited evaluation; for a new one, that of the stage's baseline if it
   * has the sections, else that of the template.
   */
  root: ParseNode
  edited?: EvaluationRecord
  template?: ParseTemplate
}

export interface EvaluationForm {
  /** The day of the evaluation. In a new one it is empty until today is proposed. */
  day: string
  /**
   * The answer for each assessment. The overall conclusion is empty as long as it follows from the other three;
   * `completeAnswers` gives all four.
   */
  answers: Record<Assessment, string>
  positions: Position[]
  pictures: Record<LesionKind, string[]>
}

export const followsBaseline = ({ edited, template, stage }: EvaluationStart) =>
  !edited && !template && !!stage.baseline

/** Whether the form leaves out an assessment. Lesions of a kind that the baseline does not have cannot be assessed. */
const isNotApplicable = (start: EvaluationStart, assessment: Assessment) =>
  (assessment === 'targetLesion' || assessment === 'nonTargetLesion') &&
  followsBaseline(start) &&
  !lesionsOf(sectionOf(start.root, assessment)).length

function optionsFor(root: ParseNode, assessment: Assessment) {
  if (assessment === 'newTargetLesion') return ['有', '无']
  return isShortForm(root) ? [] : optionsOf(answerNode(sectionOf(root, assessment))).map(({ value }) => value)
}

/** The rows of the evaluation form: one for each assessment that applies, with its options. */
export const formRows = (start: EvaluationStart) =>
  ASSESSMENTS.filter((assessment) => !isNotApplicable(start, assessment)).map((assessment) => ({
    assessment,
    title: assessmentTitle(assessment),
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

export function startingForm(start: EvaluationStart): EvaluationForm {
  const { root, edited } = start
  const answers = {
    targetLesion: startingAnswer(start, 'targetLesion'),
    nonTargetLesion: startingAnswer(start, 'nonTargetLesion'),
    newTargetLesion: startingAnswer(start, 'newTargetLesion'),
    overall: '',
  }
  return {
    day: edited ? dayOf(textOf(childrenOf(root)[0]) || edited.diagnosisTime) : '',
    answers: withAnswer(answers, 'overall', startingAnswer(start, 'overall')),
    positions: answers.newTargetLesion === '有' ? positionsIn(sectionOf(root, 'newTargetLesion')) : [],
    pictures: {
      targetLesion: assessmentPictures(edited ?? {}, 'targetLesion'),
      nonTargetLesion: assessmentPictures(edited ?? {}, 'nonTargetLesion'),
      newTargetLesion: assessmentPictures(edited ?? {}, 'newTargetLesion'),
    },
  }
}

export const completeAnswers = ({ answers }: Pick<EvaluationForm, 'answers'>) => ({
  ...answers,
  overall: answers.overall || (overallConclusion(answers) ?? ''),
})

/**
 * The answers after the doctor has changed one. The overall conclusion follows the other three, until it is overruled.
 */
export function withAnswer(answers: EvaluationForm['answers'], assessment: Assessment, answer: string) {
  const next = { ...answers, [assessment]: answer }
  const following = overallConclusion(next)
  const own = assessment === 'overall' ? answer : (following ?? completeAnswers({ answers }).overall)
  return { ...next, overall: own === following ? '' : own }
}

/** The text that refuses a day for an evaluation; undefined if the day is allowed. */
export function dayFault(
  day: string,
  { stage: { baseline, endTime }, edited }: Pick<EvaluationStart, 'stage' | 'edited'>,
  today = formatDate(Date.now()),
) {
  // An edited evaluation may move beyond the stage's end if it is the progression that ends the stage: the end moves
  // along.
  const isEnd = !!edited && dayOf(edited.diagnosisTime) === dayOf(endTime)
  if (day > today) return '选择时间不能大于当前时间'
  if (day <= dayOf(baseline?.diagnosisTime)) return '评估日期不可早于基线评估日期'
  if (endTime && !isEnd && day > dayOf(endTime)) return '评估日期不可晚于疾病进展日期'
}

/** The first field of the evaluation form that is still empty, with the text that asks for it. */
export function formFault(form: EvaluationForm): Fault | undefined {
  const answers = completeAnswers(form)
  if (!form.day) return { field: 'day', text: '请先选择评价日期' }
  const open = ASSESSMENTS.find((assessment) => !answers[assessment])
  return open && { field: open, text: `请先选择${assessmentTitle(open)}` }
}

// Two dialogs that ask before a save that moves the end of the treatment stage. In both, the left button (`cancelText`)
// goes on with the save.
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

/** The dialog to show before a save that moves the end of the treatment stage; undefined if the end stays. */
export function progressionPrompt(start: EvaluationStart, form: EvaluationForm) {
  const wasProgression = startingAnswer(start, 'overall') === PD
  const isProgression = completeAnswers(form).overall === PD
  if (wasProgression) return isProgression ? undefined : TAKING_BACK_PROGRESSION
  return start.stage.endTime && isProgression ? SECOND_PROGRESSION : undefined
}
