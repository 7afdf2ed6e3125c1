import type { World } from '../../world'
import { PATIENT } from '../patients'
import { drawing } from '../pictures'
import { TEAM } from '../teams'
import { evaluationTree, shortEvaluation, withOlderTitles, type Findings } from './evaluationTrees'
import { draft, recordsOf, type Draft } from './record'

/** The ids of evaluations that journeys name. */
export const EVALUATION = {
  lungBaseline: 'evaluation-lung-baseline',
  lungLatest: 'evaluation-lung-latest',
  bowelBaseline: 'evaluation-bowel-baseline',
  /** The evaluation that closes a line of therapy. Three measured new lesions, two of them at one site. */
  bowelProgression: 'evaluation-bowel-progression',
  /** A baseline without a target lesion. */
  stomachBaseline: 'evaluation-stomach-baseline',
  olderBaseline: 'evaluation-older-baseline',
  olderTitles: 'evaluation-older-titles',
  shortForm: 'evaluation-short-form',
} as const

export const TEMPLATE_VERSION = '3'

const FIRST_LINE = { stage: 'FirstLine', stageDesc: '一线治疗' }
const SECOND_LINE = { stage: 'SecondLine', stageDesc: '二线治疗' }

interface SeededStage {
  patientId: string
  stage: string
  stageDesc: string
  /** How many days ago the line of therapy began. Its end follows from its evaluations. */
  days: number
  baselineId?: string
}

export const STAGES: SeededStage[] = [
  { patientId: PATIENT.lung, ...FIRST_LINE, days: 420, baselineId: EVALUATION.lungBaseline },
  { patientId: PATIENT.bowel, ...FIRST_LINE, days: 316, baselineId: EVALUATION.bowelBaseline },
  { patientId: PATIENT.bowel, ...SECOND_LINE, days: 11 },
  { patientId: PATIENT.stomach, ...FIRST_LINE, days: 166, baselineId: EVALUATION.stomachBaseline },
  { patientId: PATIENT.breast, stage: 'Adjuvant', stageDesc: '术后辅助治疗', days: 200 },
  { patientId: PATIENT.dead, ...FIRST_LINE, days: 430, baselineId: EVALUATION.olderBaseline },
  { patientId: PATIENT.dead, ...SECOND_LINE, days: 110 },
]

const TEMPLATE_FIELDS = { teamId: TEAM.main, currentVersion: TEMPLATE_VERSION, dataType: 'Course' }

function evaluation(days: number, findings: Findings, rest: Partial<Draft> = {}, layout = withSameTitles) {
  const root = layout(evaluationTree(days, findings))
  return draft('Evaluation', days, root, { ...TEMPLATE_FIELDS, stage: FIRST_LINE.stage, ...rest })
}

const withSameTitles: typeof withOlderTitles = (root) => root

/** A drawn cross-section of a scan, with one lesion of so many mm. */
function slice(world: World, size: number) {
  const shapes =
    '<rect width="400" height="400" fill="#0d1017"/><ellipse cx="200" cy="200" rx="170" ry="130" fill="#7b8190"/>' +
    '<g fill="#1c212c"><ellipse cx="128" cy="195" rx="62" ry="92"/><ellipse cx="276" cy="195" rx="58" ry="92"/></g>' +
    `<circle cx="200" cy="280" r="20" fill="#eceef3"/><circle cx="122" cy="170" r="${size * 0.7}" fill="#c3c7d1"/>` +
    `<text x="20" y="380" font-size="26" fill="#ffd666">${size}mm</text>`
  return { imageUrl: drawing(world, 400, 400, shapes) }
}

function lung(world: World) {
  const found = (tumour: number, node: number): Findings => ({
    target: [
      ['肺-右肺上叶', tumour],
      ['淋巴结-纵隔', node],
    ],
    nonTarget: [['胸膜', '存在']],
  })
  const response = (tumour: number, node: number): Findings => ({
    ...found(tumour, node),
    codes: ['PR', 'IR', 'PR'],
  })
  return [
    evaluation(420, found(38, 18), { id: EVALUATION.lungBaseline }),
    evaluation(310, response(22, 10), { isExportForMeeting: false }),
    evaluation(130, response(17, 8), { mpPlatform: true }),
    evaluation(35, response(16, 8), {
      id: EVALUATION.lungLatest,
      evaluateImage: { targetLesion: [slice(world, 16), slice(world, 8)] },
    }),
  ]
}

function bowel() {
  const found = (right: number, left: number): Findings => ({
    target: [
      ['肝-肝右叶', right],
      ['肝-肝左叶', left],
    ],
    nonTarget: [['淋巴结-盆腔', '存在']],
  })
  const fresh: Findings['fresh'] = [
    ['肝-肝右叶', 14],
    ['肝-肝右叶', 11],
    ['腹膜', 12],
  ]
  return [
    evaluation(316, found(32, 18), { id: EVALUATION.bowelBaseline }),
    evaluation(200, { ...found(19, 11), codes: ['PR', 'IR', 'PR'] }),
    evaluation(
      12,
      { ...found(36, 22), fresh, codes: ['PD', 'SD', 'PD'] },
      { id: EVALUATION.bowelProgression },
    ),
  ]
}

function stomach() {
  const nonTarget: Findings['nonTarget'] = [
    ['胃', '存在'],
    ['淋巴结-腹膜后', '存在'],
  ]
  return [
    evaluation(166, { nonTarget }, { id: EVALUATION.stomachBaseline }),
    evaluation(100, { nonTarget, codes: ['NA', 'SD', 'SD'] }),
  ]
}

function dead() {
  const older = (days: number, size: number, findings: Findings, id?: string) =>
    evaluation(days, { target: [['淋巴结-肺门', size]], ...findings }, id ? { id } : {}, withOlderTitles)
  return [
    older(430, 42, {}, EVALUATION.olderBaseline),
    older(300, 15, { codes: ['PR', 'NA', 'PR'] }),
    older(120, 31, { fresh: [['脑', 13]], codes: ['PD', 'NA', 'PD'] }, EVALUATION.olderTitles),
    draft('Evaluation', 70, shortEvaluation(70, 'SD'), {
      id: EVALUATION.shortForm,
      stage: SECOND_LINE.stage,
    }),
  ]
}

export const evaluationRecords = (world: World) => [
  ...recordsOf(PATIENT.lung, lung(world)),
  ...recordsOf(PATIENT.bowel, bowel()),
  ...recordsOf(PATIENT.stomach, stomach()),
  ...recordsOf(PATIENT.breast, [evaluation(20, { codes: ['NA', 'NA', 'NED'] }, { stage: 'Adjuvant' })]),
  ...recordsOf(PATIENT.dead, dead()),
  // Evaluations without a line of therapy. The newer one's tree is empty.
  ...recordsOf(PATIENT.longName, [
    evaluation(1, {}, { stage: '', parseResult: '' }),
    evaluation(2, { codes: ['NE', 'NE', 'NE'] }, { stage: '' }),
  ]),
]
