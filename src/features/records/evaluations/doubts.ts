import { dayOf } from '@/common/dates'
import { measureOf, textOf } from '../tree'
import type { EvaluationRecord, EvaluationStage } from './api'
import { evaluationCards } from './cards'
import { PD } from './conclusion'
import { completeAnswers, type EvaluationForm, type EvaluationStart } from './form'
import { answerOf, diameterNode, lesionsOf, picturesOf, positionText, sectionOf } from './nodes'
import { keptLesions } from './writer'

// Warnings about effects of a save that the form does not show. Each function gives a sentence, or undefined if there
// is nothing to warn about.

const nameOf = ({ stageDesc }: EvaluationStage) => stageDesc || '当前阶段'

/**
 * Warns if the evaluation is dated before its treatment stage. Such dates are allowed, since the first scan is often
 * made before the first dose.
 */
export function earlyDoubt(stage: EvaluationStage, day: string) {
  const begin = dayOf(stage.startTime)
  return day < begin ? `评价日期${day}早于${nameOf(stage)}的开始日期${begin}。` : undefined
}

/**
 * Warns if the save deletes measured new lesions: all of them if the answer is now "无", else those whose position was
 * removed.
 */
export function lesionDoubt({ root, edited }: EvaluationStart, form: EvaluationForm) {
  const section = sectionOf(root, 'newTargetLesion')
  if (!edited || answerOf(section) !== '有') return undefined
  const kept = keptLesions(section, form)
  const lost = lesionsOf(section).filter((lesion) => textOf(diameterNode(lesion)) && !kept.includes(lesion))
  if (!lost.length) return undefined
  const names = lost.map((lesion) => positionText(lesion) + measureOf(diameterNode(lesion))).join('、')
  const what = form.answers.newTargetLesion === '有' ? '已测量的新病灶' : '新病灶改为“无”，已测量的病灶'
  return `${what}将被删除：${names}。`
}

/** Warns that the save would replace another evaluation: names that one, and what is deleted with it. */
export function replacementDoubt(
  replaced: EvaluationRecord | undefined,
  stages: readonly EvaluationStage[],
  { stage }: EvaluationStart,
  form: EvaluationForm,
) {
  if (!replaced) return '已存在这一天的录入数据，是否覆盖现有疗效评价？'
  const line = nameOf(stages.find((each) => each.stage === replaced.stage) ?? {})
  const conclusion = evaluationCards([replaced])[0]?.totalConclusion
  const staysProgression = replaced.stage === stage.stage && completeAnswers(form).overall === PD
  const losesEnd = conclusion === PD && !staysProgression
  const pictures = picturesOf(replaced).length
  return (
    `${form.day}已有${line}的疗效评价${conclusion ? `：${conclusion}` : ''}。` +
    `覆盖后，该评价及其测量结果${pictures ? `、${pictures}张图片` : ''}将被删除${losesEnd ? `，${line}的疾病进展日期也随之取消` : ''}。`
  )
}
