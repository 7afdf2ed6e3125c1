import type { ParseNode } from '@/features/records/api'
import type { EvaluationStage } from '@/features/records/evaluations/api'
import { parseJson } from './engine/json'
import { afterRecordSaved, recordsOfKind, recordView } from './records'
import { sorted } from './rows'
import { dateText, daysAgo } from './seed/dates'
import { patientsIn } from './seed/patients'
import { recordsIn } from './seed/records'
import { STAGES } from './seed/records/evaluations'
import { CONCLUSION } from './seed/records/evaluationTrees'
import type { StoredRecord } from './seed/records/record'
import { requireRow, serve, type Context } from './serve'
import { removeRows, type World } from './world'

/** The answer of a field at the top level of a record's tree. */
function answerIn({ parseResult }: StoredRecord, title: string) {
  const [root] = parseJson<ParseNode[]>(parseResult) ?? []
  return root?.children?.find((node) => node.title === title)?.value
}

const isBaseline = ({ id }: StoredRecord) => STAGES.some(({ baselineId }) => baselineId === id)

/** A patient's evaluations without the baselines, newest first. */
const evaluationsOf = (world: World, patientId: string) =>
  sorted(
    recordsOfKind(world, patientId, 'Evaluation').filter((record) => !isBaseline(record)),
    { day: 'DESC' },
    { day: (record) => record.diagnosisTime },
  )

/** What the newest evaluation of a patient found, and when. */
export function lastEvaluationOf(world: World, patientId: string) {
  const [last] = evaluationsOf(world, patientId)
  return (
    last && {
      lastEvaluation: last.diagnosisTime,
      lastEvaluationResult: String(answerIn(last, '总体结论') ?? ''),
    }
  )
}

function stagesOf(world: World, patientId: string): EvaluationStage[] {
  return STAGES.filter((stage) => stage.patientId === patientId).map(
    ({ stage, stageDesc, days, baselineId }) => {
      const baseline = recordsIn(world).find(({ id }) => id === baselineId)
      const progressions = evaluationsOf(world, patientId).filter(
        (record) => record.stage === stage && answerIn(record, '总体结论') === CONCLUSION.PD,
      )
      return {
        stage,
        stageDesc,
        startTime: dateText(daysAgo(days)),
        endTime: progressions.at(-1)?.diagnosisTime,
        baseline: baseline && recordView(baseline),
      }
    },
  )
}

const listStages = ({ patientId }: { patientId: string }, { world }: Context) => ({
  list: stagesOf(world, patientId),
})

function listEvaluations(
  { patientId, startTime }: { patientId: string; startTime: string },
  { world }: Context,
) {
  const asked = stagesOf(world, patientId).find((stage) => stage.startTime === startTime)
  const records = evaluationsOf(world, patientId).filter((record) => !asked || record.stage === asked.stage)
  return { list: records.map(recordView) }
}

/**
 * Whether another record is the evaluation of the same day and the same line of therapy. One scan may end a line and
 * begin the next: each line then has its own evaluation of that day.
 */
const sharesDayWith = (saved: Partial<StoredRecord>) => (other: StoredRecord) =>
  other.patientMedicalType === 'Evaluation' &&
  other.patientId === saved.patientId &&
  (other.stage ?? '') === (saved.stage ?? '') &&
  other.diagnosisTime === saved.diagnosisTime &&
  other.id !== saved.id

afterRecordSaved.push((record, world) => {
  // A line of therapy has one evaluation a day. The app overwrites it by saving another one.
  if (record.patientMedicalType === 'Evaluation') removeRows(recordsIn(world), sharesDayWith(record))
  if (record.patientMedicalType === 'DeathCertificate') {
    const reports = recordsOfKind(world, record.patientId, 'DeathCertificate')
    requireRow(patientsIn(world), record.patientId).isDeath = reports.some(
      (report) => (answerIn(report, '生存状态') ?? '已死亡') === '已死亡',
    )
  }
})

export const evaluations = serve({
  '/patient/medical-record/evaluationStage': listStages,
  '/patient/medical-record/mdt/evaluationStage': listStages,
  '/patient/medical-record/evaluationList': listEvaluations,
  '/patient/medical-record/mdt/evaluationList': listEvaluations,
  '/patient/medical-record/addCheck': ({ model }, { world }) => {
    const diagnosisTime = model.diagnosisTimeObj.slice(0, 10)
    const other = recordsIn(world).find(sharesDayWith({ ...model, diagnosisTime }))
    return { data: other && !isBaseline(other) && !other.mpPlatform }
  },
})
