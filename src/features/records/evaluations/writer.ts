import { getUnit } from '@/common/clinicalText'
import { midnightOf } from '@/common/dates'
import { copyOf } from '@/common/json'
import type { ParseNode, RecordModel } from '../api'
import { child, childrenOf, measureOf, readTree, textOf } from '../tree'
import { completeAnswers, followsBaseline, type EvaluationForm, type EvaluationStart } from './form'
import {
  answerNode,
  answerOf,
  diameterNode,
  LESION_KINDS,
  lesionListNode,
  lesionsOf,
  positionNode,
  positionText,
  sectionOf,
} from './nodes'
import { isAmong, positionOf, type Position } from './positions'

const TEMPLATE_NAME = '疗效评价'

function put(node: ParseNode | undefined, value: ParseNode['value']) {
  if (node) node.value = value
}

function putLesions(section: ParseNode | undefined, lesions: ParseNode[]) {
  const list = lesionListNode(section)
  if (list) list.children = lesions
}

/**
 * Empties the measurements in a section. A new evaluation must not repeat those of the baseline that it was copied
 * from.
 */
function clearMeasurements(section: ParseNode | undefined, start: EvaluationStart) {
  put(child(section, '直径总和'), '')
  const [first] = lesionsOf(section)
  if (!first || !followsBaseline(start)) return
  put(diameterNode(first), '')
  put(child(first, '病灶状态'), '')
  putLesions(section, [first])
}

/**
 * A lesion without data, the only row in a list that has no lesions. It is kept because it holds the options for all
 * positions.
 */
function blankLesion(pattern: ParseNode) {
  const lesion = copyOf(pattern)
  for (const field of childrenOf(lesion)) put(field, '')
  put(positionNode(lesion), [])
  return lesion
}

function unmeasuredLesion(pattern: ParseNode, position: Position) {
  const lesion = copyOf(pattern)
  put(positionNode(lesion), position)
  put(diameterNode(lesion), '')
  return lesion
}

/**
 * The new lesions that a save keeps as they are: those at a chosen position, and measured ones that never had a
 * position.
 */
function keptLesions(section: ParseNode | undefined, { answers, positions }: EvaluationForm) {
  if (answerOf(section) !== '有' || answers.newTargetLesion !== '有') return []
  return lesionsOf(section).filter((lesion) =>
    positionOf(lesion).length ? isAmong(positions, positionOf(lesion)) : textOf(diameterNode(lesion)),
  )
}

/** The measured new lesions that a save deletes, which the form does not show: "肝-肝右叶14mm、腹膜12mm". Empty for none. */
export function lostLesions({ root, edited }: EvaluationStart, form: EvaluationForm) {
  const section = sectionOf(root, 'newTargetLesion')
  if (!edited || answerOf(section) !== '有') return ''
  const kept = keptLesions(section, form)
  return lesionsOf(section)
    .filter((lesion) => textOf(diameterNode(lesion)) && !kept.includes(lesion))
    .map((lesion) => positionText(lesion) + measureOf(diameterNode(lesion)))
    .join('、')
}

/**
 * Writes the new lesions. If a measured one is removed, the sum of diameters is worked out again, or emptied if the
 * units differ.
 */
function putNewLesions(section: ParseNode | undefined, lesions: ParseNode[]) {
  const measured = (all: ParseNode[]) => all.map((lesion) => textOf(diameterNode(lesion))).filter(Boolean)
  const diameters = measured(lesions)
  if (diameters.length < measured(lesionsOf(section)).length) {
    const sum = child(section, '新病灶直径总和')
    const isInSumsUnit = (node?: ParseNode) => !textOf(node) || getUnit(node) === getUnit(sum)
    const total = diameters.reduce((sofar, diameter) => sofar + Number(diameter), 0)
    put(sum, (lesions.map(diameterNode).every(isInSumsUnit) && Number(total.toFixed(2))) || '')
  }
  putLesions(section, lesions)
}

/**
 * Writes the section about new lesions. It reads the section's old answer, so it runs before the new one is written.
 */
function writeNewLesions(section: ParseNode | undefined, { edited }: EvaluationStart, form: EvaluationForm) {
  const [pattern] = lesionsOf(section)
  if (!pattern) return
  const kept = edited ? keptLesions(section, form) : []
  const chosen = form.answers.newTargetLesion === '有' ? form.positions : []
  const added = chosen.filter((position) => !isAmong(kept.map(positionOf), position))
  const lesions = [...kept, ...added.map((position) => unmeasuredLesion(pattern, position))]
  putNewLesions(section, lesions.length ? lesions : [blankLesion(pattern)])
}

function writtenRoot(start: EvaluationStart, form: EvaluationForm): ParseNode {
  const root = {
    title: TEMPLATE_NAME,
    controlType: 'Text',
    children: copyOf(childrenOf(start.root)),
  } as const
  if (!start.edited) {
    clearMeasurements(sectionOf(root, 'targetLesion'), start)
    clearMeasurements(sectionOf(root, 'nonTargetLesion'), start)
  }
  writeNewLesions(sectionOf(root, 'newTargetLesion'), start, form)
  for (const kind of LESION_KINDS) put(answerNode(sectionOf(root, kind)), form.answers[kind])
  put(sectionOf(root, 'overall'), completeAnswers(form).overall)
  put(child(root, '评价日期'), midnightOf(form.day))
  return root
}

/** An evaluation as it is saved, but for its pictures. An edit sends back all that the server gave. */
export function evaluationModel(start: EvaluationStart, form: EvaluationForm, teamId: string): RecordModel {
  const { patientId, stage, edited, template } = start
  const furtherRoots = edited ? readTree(edited).slice(1) : []
  const written = {
    teamId,
    parseResult: JSON.stringify([writtenRoot(start, form), ...furtherRoots]),
    diagnosisTimeObj: midnightOf(form.day),
  }
  if (edited) return { ...edited, ...written, stage: stage.stage }
  return {
    ...written,
    patientId,
    patientMedicalType: 'Evaluation',
    parseTemplateName: TEMPLATE_NAME,
    // The server expects the baseline's own id here, not that of its template.
    parseTemplateId: template?.id ?? stage.baseline?.id ?? '',
    currentVersion: template?.version ?? stage.baseline?.currentVersion ?? '',
    dataType: 'Course',
    dataVersion: stage.baseline ? 'Second' : 'First',
    stage: stage.stage ?? '',
  }
}

export const evaluateImageOf = ({ pictures }: EvaluationForm) =>
  Object.fromEntries(LESION_KINDS.map((kind) => [kind, pictures[kind].map((imageUrl) => ({ imageUrl }))]))
