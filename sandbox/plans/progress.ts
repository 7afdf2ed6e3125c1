import dayjs from 'dayjs'
import type {
  ExecStatus,
  IssuedStatus,
  ManagementPlan,
  ManagementPlanPatient,
  PlanPatientNode,
  PlanPatientTask,
  TaskType,
  VisitStatus,
} from '@/features/plans/api'
import { patientView } from '../patients'
import { daysAgo, timeOf } from '../seed/dates'
import {
  dueAt,
  issuedPlansIn,
  pastTasks,
  taskDueAt,
  type IssuedNode,
  type IssuedPlan,
  type IssuedTask,
} from '../seed/issuedPlans'
import { patientOf, teamPatientOf } from '../seed/patients'
import type { StoredPlan } from '../seed/plans'
import type { World } from '../world'

// How far an issued plan has come is never stored: it follows from its baseline, its tasks and today.

const STATUS_NAMES: Record<IssuedStatus, string> = {
  NotStarted: '未开始',
  InProgress: '进行中',
  Paused: '已暂停',
  Stopped: '已终止',
  Finished: '已结束',
}
const VISIT_NAMES: Record<VisitStatus, string> = { Level1: '访视中', Level2: '访视偏离', Level3: '失访' }
const EXEC_NAMES: Record<ExecStatus, string> = {
  WaitingDo: '待执行',
  sent: '已发送',
  Done: '已完成',
  UnDone: '未完成',
  Pause: '已暂停',
  Stop: '已终止',
  Expired: '已过期',
}
const TASK_NAMES: Record<TaskType, string> = {
  PatientEducation: '患教',
  Scale: '症状量表',
  CommonScale: '量表',
  Questionnaire: '问卷',
  Remind: '提醒',
  MedicalRecordReminder: '病历上传提醒',
  BackHospital: '回院提醒',
  InHospital: '入院提醒',
}
const BASELINE_NAMES: Record<string, string> = {
  OutHospital: '出院',
  Confirmed: '确诊',
  Outpatient: '门诊',
  InHospital: '入院',
  T6: '手术日期',
  T1: '化疗结束',
  T1_1: '化疗开始',
  T2: '放疗结束',
  T2_1: '放疗开始',
  T3: '靶向结束',
  T4: '靶向开始',
  T5: '免疫结束',
  T5_1: '免疫开始',
}
const UNIT_NAMES = { Day: '天', Week: '周', Month: '个月', Year: '年' }

const offsetText = ({ nodeTime, nodeTimeType = 'Day' }: IssuedNode) =>
  nodeTime ? `后${nodeTime}${UNIT_NAMES[nodeTimeType]}` : '当天'
const tasksOf = (issued: IssuedPlan) => issued.nodes.flatMap((node) => node.tasks)

export function statusOf(issued: IssuedPlan): IssuedStatus {
  if (issued.isStop) return 'Stopped'
  if (issued.isPause) return 'Paused'
  if ((issued.beginAt ?? Infinity) > Date.now()) return 'NotStarted'
  return issued.isCircle || pastTasks(issued).length < tasksOf(issued).length ? 'InProgress' : 'Finished'
}

/** How well the patient keeps to the plan, by the tasks left undone. `Level3`: three in a row. */
export function visitStatusOf(issued: IssuedPlan): VisitStatus | undefined {
  if (statusOf(issued) !== 'InProgress') return undefined
  const marks = pastTasks(issued).map((task) => (task.outcome === 'UnDone' ? 'x' : '.'))
  if (marks.join('').includes('xxx')) return 'Level3'
  return marks.includes('x') ? 'Level2' : 'Level1'
}

function captionOf(issued: IssuedPlan) {
  if (issued.beginAt === undefined && !issued.isStop) return '未设置基线'
  const visit = visitStatusOf(issued)
  return visit ? VISIT_NAMES[visit] : STATUS_NAMES[statusOf(issued)]
}

function waitingStatus(issued: IssuedPlan, node: IssuedNode, due = dueAt(issued, node)): ExecStatus {
  if (issued.isStop) return 'Stop'
  if (issued.isPause || node.isPause) return 'Pause'
  return (due ?? Infinity) < daysAgo(0, '00:00') ? 'Expired' : 'WaitingDo'
}

/** A task of an issued plan, as the server sends it. */
export function taskView(issued: IssuedPlan, node: IssuedNode, task: IssuedTask): PlanPatientTask {
  const { id, taskType, content, contentType, title, extData, inHospitalDate, formRecordId } = task
  const due = taskDueAt(issued, node, task)
  const execStatus = task.outcome ?? waitingStatus(issued, node, due)
  return {
    id,
    execStatus,
    formRecordId,
    status: execStatus,
    execStatusDesc: EXEC_NAMES[execStatus],
    execType: taskType,
    execTypeDesc: taskType && TASK_NAMES[taskType],
    planExecTime: timeOf(due),
    extData: { content, contentType, title, extData, inHospitalDate },
  }
}

/** A day of an issued plan with its tasks, as the server sends it. */
export const nodeView = (issued: IssuedPlan, node: IssuedNode): PlanPatientNode => ({
  id: node.id,
  nodeTime: node.nodeTime,
  nodeTimeType: node.nodeTimeType,
  nodeTimeDesc: offsetText(node),
  planExecTime: timeOf(dueAt(issued, node)),
  execStatus: waitingStatus(issued, node),
  extData: node.remarks,
  managementPlanPatientTasks: node.tasks.map((task) => taskView(issued, node, task)),
})

/** The copies of a team's plan that were issued to patients. */
export const issuedCopiesOf = (world: World, planId: string | undefined) =>
  issuedPlansIn(world).filter((issued) => issued.planId === planId)

/** A team's plan as the server sends it, with how its patients keep to it. */
export function planView(world: World, plan: StoredPlan): ManagementPlan {
  const visits = issuedCopiesOf(world, plan.id).map(visitStatusOf)
  const count = (wanted: VisitStatus) => visits.filter((visit) => visit === wanted).length
  return {
    ...plan,
    basicTimeTypeDesc: BASELINE_NAMES[plan.basicTimeType ?? ''],
    bindCount: visits.length,
    bindLevel1Count: count('Level1'),
    bindLevel2Count: count('Level2'),
    bindLevel3Count: count('Level3'),
  }
}

function statisticsOf(issued: IssuedPlan) {
  const tasks = issued.nodes.flatMap((node) => node.tasks.map((task) => taskView(issued, node, task)))
  const count = (...wanted: (ExecStatus | undefined)[]) =>
    tasks.filter((task) => wanted.includes(task.execStatus)).length
  const start = issued.beginAt && Math.max(issued.beginAt, issued.issuedAt)
  return {
    unDoneCount: count('UnDone'),
    doneCount: count('Done', 'sent'),
    pendingCount: count('WaitingDo', 'Pause'),
    expiredCount: count('Expired'),
    execStartTime: timeOf(start),
    execDuration: start && Math.max(0, dayjs().endOf('day').diff(start, 'day')),
  }
}

/** An issued plan as the server sends it. */
export function issuedView(world: World, issued: IssuedPlan): ManagementPlanPatient {
  const { id, patientId, isPause = false, isStop = false, isSynSystime } = issued
  const status = statusOf(issued)
  const membership = teamPatientOf(world, issued.teamId, patientId)
  const { medicineName = '', ...plan } = planView(world, issued.plan)
  const takesIt = patientOf(world, patientId)?.course.drugs.includes(medicineName)
  return {
    id,
    patientId,
    isPause,
    isStop,
    isSynSystime,
    status,
    statusDesc: STATUS_NAMES[status],
    isCircle: Number(issued.isCircle),
    patient: { ...patientView(world, patientId), disease: undefined },
    teamPatient: membership && { id: membership.id },
    showTitle: captionOf(issued),
    beginTime: timeOf(issued.beginAt),
    managementPlan: { ...plan, ...(takesIt && { medicineName }), planNodes: undefined },
    planPatientTaskStatisticsModel: statisticsOf(issued),
  }
}
