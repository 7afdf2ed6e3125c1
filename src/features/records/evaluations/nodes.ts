import type { ParseNode } from '../api'
import { child, childrenOf, listOf, textOf } from '../tree'
import type { EvaluationRecord, LesionKind } from './api'

// Finds the parts of an evaluation's tree, for reading and for writing.

export type Assessment = LesionKind | 'overall'

export const LESION_KINDS = ['targetLesion', 'nonTargetLesion', 'newTargetLesion'] as const
export const ASSESSMENTS = [...LESION_KINDS, 'overall'] as const

/** The titles of an evaluation's sections: the present one, then that of older trees. */
const TITLES = {
  targetLesion: ['靶病灶评估', '靶病灶'],
  nonTargetLesion: ['非靶病灶评估', '非靶病灶'],
  newTargetLesion: ['新病灶评估', '新病灶'],
  overall: ['总体结论', '结论'],
} satisfies Record<Assessment, [string, string]>

export const assessmentTitle = (assessment: Assessment) => TITLES[assessment][0]

export const assessmentKindOf = ({ title = '' }: ParseNode) =>
  ASSESSMENTS.find((assessment) => TITLES[assessment].includes(title))

/**
 * Whether an evaluation has the oldest layout: a date and two nodes, of which "结论" is about the target lesions alone.
 */
export const isShortForm = (root: ParseNode | undefined) => childrenOf(root).length === 3

export function sectionOf(root: ParseNode | undefined, assessment: Assessment) {
  if (!isShortForm(root)) return child(root, ...TITLES[assessment])
  return child(root, assessment === 'targetLesion' ? '结论' : assessmentTitle(assessment))
}

/** The node that holds the answer of an evaluation's section, and offers its options. */
export const answerNode = (section: ParseNode | undefined) =>
  child(section, '是否有新病灶') ?? child(section, '评估结论') ?? section

/** The answer of an evaluation's section. Some older trees have it on the section itself. */
export const answerOf = (section: ParseNode | undefined) => textOf(answerNode(section)) || textOf(section)

export const lesionListNode = (section: ParseNode | undefined) => child(section, '多项')

export const lesionsOf = (section: ParseNode | undefined) => childrenOf(lesionListNode(section))

const POSITION_TITLES = ['病灶位置', '位置', '病灶']

export function positionNode(lesion: ParseNode | undefined) {
  const candidates = childrenOf(lesion).filter(({ title = '' }) => POSITION_TITLES.includes(title))
  return candidates.find((node) => node.value) ?? candidates[0]
}

/** A lesion's position, such as "肺-右肺上叶"; empty if there is none. */
export const positionText = (lesion: ParseNode) => listOf(positionNode(lesion)).join('-')

export const diameterNode = (lesion: ParseNode | undefined) => child(lesion, '病灶直径', '直径')

/** The pictures that belong to the assessment of one kind of lesion. */
export const assessmentPictures = ({ evaluateImage }: Partial<EvaluationRecord>, kind: LesionKind) =>
  (evaluateImage?.[kind] ?? []).flatMap(({ imageUrl }) => imageUrl || [])

/** The pictures of all assessments in an evaluation. */
export const picturesOf = (record: Partial<EvaluationRecord>) =>
  LESION_KINDS.flatMap((kind) => assessmentPictures(record, kind))
