import dayjs from 'dayjs'
import type { CaseKind, DailyKind, DailyTodo, ProjectCase } from '@/features/home/todos/api'
import type { RecordKind } from '@/features/records/api'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { dateText, daysAgo, timeText } from './dates'
import { patientsIn, teamPatientsIn } from './patients'
import { recordsIn } from './records'
import { TEAM } from './teams'

interface About {
  patientId: string
  teamId: string
}

export type StoredTodo = DailyTodo & About & { id: string; kind: DailyKind }

/** A patient's case in a research project, for which the doctor decides on enrolment. */
export interface StoredCase extends Omit<ProjectCase, keyof About>, About {
  projectId: string
  /** The decision that the doctor has to take on the case. Missing once it is taken. */
  waitsFor?: CaseKind
  groupStatus?: 'Group' | 'Deleted'
}

const LED_TEAMS: string[] = [TEAM.main, TEAM.paid, TEAM.digestive]

/** The living patients of the first doctor's teams who have had a treatment. */
export const treatedPatients = (world: World) =>
  teamPatientsIn(world)
    .filter(({ teamId, status }) => LED_TEAMS.includes(teamId) && status === 'Bind')
    .map(({ patientId, teamId }) => ({
      about: { patientId, teamId },
      ...requireRow(patientsIn(world), patientId),
    }))
    .filter(({ isDeath, course }) => !isDeath && course.treatments.length)

const latestRecord = (world: World, patientId: string, kind: RecordKind) =>
  recordsIn(world)
    .filter((record) => record.patientId === patientId && record.patientMedicalType === kind)
    .sort((a, b) => (a.diagnosisTime ?? '').localeCompare(b.diagnosisTime ?? ''))
    .at(-1)

/** Whether the patient has an evaluation of the last 90 days. */
export const isEvaluated = (world: World, patientId: string) =>
  (latestRecord(world, patientId, 'Evaluation')?.diagnosisTime ?? '') >= dateText(daysAgo(90))

const missingEvaluations = (world: World) =>
  treatedPatients(world)
    .filter(({ id }) => /\d$/.test(id) && !isEvaluated(world, id))
    .slice(-25)
    .map(({ about, course, diagnosedAt }, index): StoredTodo => {
      const id = `todo-evaluation-${index + 1}`
      const treatment = latestRecord(world, about.patientId, 'Treatment')
      return {
        ...about,
        id,
        ubId: id,
        // A server may send an unset id as an empty text.
        recordId: '',
        kind: 'evaluation',
        targetType: 'Evaluation',
        lastTreatmentDate: treatment?.diagnosisTime ?? dateText(dayjs(diagnosedAt).add(10, 'day').valueOf()),
        lastTreatmentName: course.drugs.join('+') || course.treatments.at(-1),
        descTypeDesc: '治疗后尚无疗效评价',
      }
    })

const CHECK_REASONS = [
  { name: '暂未检查', code: 'Delay', info: '若选择暂未检查，则会在自定义日期之后再次核查；' },
  { name: '无需处理', code: 'Ignore', info: '若选择无需处理，则不会再提示本条；' },
  { name: '已线下处理', code: 'Done', info: '若选择已线下处理，请补充疗效评价' },
]

const CHECKS: [displayName: string, instruction: string, ...modules: string[]][] = [
  ['基线资料不全', '缺少治疗前的影像资料', 'CT检查'],
  ['安全性检查缺失', '近一个周期没有血常规和肝肾功能结果', '血常规', '肝肾功能'],
  ['影像复查超期', '治疗期间超过12周没有新的影像检查', 'CT检查'],
]

const dataChecks = (world: World) =>
  treatedPatients(world)
    .slice(4, 10)
    .map(({ about }, index): StoredTodo => {
      const id = `todo-check-${index + 1}`
      const [displayName, instruction, ...modules] = CHECKS[index % CHECKS.length] ?? []
      const exeDataJson = { options: CHECK_REASONS, parseTemp: modules.map((name) => ({ name })) }
      return {
        ...about,
        id,
        recordId: id,
        kind: 'dataInspect',
        ruleName: displayName,
        displayName,
        instruction,
        exeDataJson,
      }
    })

export const todosIn = table((world) => [...missingEvaluations(world), ...dataChecks(world)])

/** The to-dos that a doctor has dealt with, by id. With `until`, a to-do comes back on that day. */
export const settledIn = table(() => new Map<string, { until?: string }>())

const PROJECTS = {
  肺癌: { projectId: 'project-lung', projectName: '肺癌真实世界研究', prefix: 'LC' },
  其他: { projectId: 'project-emesis', projectName: '止吐方案观察', prefix: 'AE' },
}

const DECISIONS: [CaseKind, remark?: string][] = [
  ['groupWait'],
  ['dataMissing', '缺少最近一次疗效评价'],
  ['groupWait'],
  ['other', '治疗方案已变更，请确认是否仍符合入组标准'],
]

export const projectCasesIn = table((world) =>
  treatedPatients(world)
    .filter(({ course }) => course.disease === '肺癌' || course.treatments.includes('化疗'))
    .slice(3, 14)
    .map(({ about, course }, index): StoredCase => {
      const { prefix, ...project } = PROJECTS[course.disease === '肺癌' ? '肺癌' : '其他']
      const [waitsFor, remark] = DECISIONS[index % DECISIONS.length] ?? []
      return {
        ...about,
        ...project,
        caseId: `case-${index + 1}`,
        waitsFor,
        remark,
        caseCode: waitsFor === 'groupWait' ? undefined : `${prefix}${101 + index}`,
        createTime: timeText(daysAgo(index + 1, '14:30')),
      }
    }),
)
