import dayjs from 'dayjs'
import type { NodeTime, PlanNode, PlanNodeRemark, PlanNodeTask } from '@/features/plans/api'
import { requireRow } from '../serve'
import { table } from '../world'
import type { Course } from './cancers'
import { daysAgo, timeText } from './dates'
import { PATIENT, patientsIn, teamPatientsIn } from './patients'
import { PLAN, plansIn, type StoredPlan } from './plans'
import { TEAM } from './teams'

export interface IssuedTask extends PlanNodeTask {
  id: string
  /** What became of the task. Missing until it is sent. */
  outcome?: 'sent' | 'Done' | 'UnDone'
  postponedTo?: string
  inHospitalDate?: string
  formRecordId?: string
}

export interface IssuedNode extends NodeTime {
  id: string
  isPause?: boolean
  remarks: PlanNodeRemark[]
  tasks: IssuedTask[]
}

export interface IssuedPlan {
  id: string
  planId: string
  /** The team's plan that was issued. It stays here even if the team deletes it, since the patient's copy goes on. */
  plan: StoredPlan
  teamId: string
  patientId: string
  physicianUserId: string
  issuedAt: number
  /** The baseline, from which the plan's days count. */
  beginAt?: number
  isPause?: boolean
  isStop?: boolean
  isCircle: boolean
  isSynSystime: boolean
  /** The name of the research project that brought the plan. */
  projectLabel?: string
  nodes: IssuedNode[]
}

/** The id of a seeded issued plan. */
export const issuedPlanId = (planId: string, patientId: string) => `${planId}-for-${patientId}`

/** Copies a plan's nodes for one patient. Nodes and tasks that are in `before` too keep their progress. */
export function issuedNodes(id: string, nodes: PlanNode[], before: IssuedNode[] = []): IssuedNode[] {
  const own = (rowId = '') => (rowId.startsWith(id) ? rowId : `${id}-${rowId}`)
  const earlierTasks = before.flatMap((node) => node.tasks)
  return nodes.map(({ id: nodeId, nodeTime, nodeTimeType, planNodeTaskList = [] }) => ({
    remarks: [],
    ...before.find((node) => node.id === own(nodeId)),
    id: own(nodeId),
    nodeTime,
    nodeTimeType,
    tasks: planNodeTaskList.map((task) => ({
      ...earlierTasks.find((earlier) => earlier.id === own(task.id)),
      ...task,
      id: own(task.id),
    })),
  }))
}

export const issuedCopy = (id: string, plan: StoredPlan, patientId: string): IssuedPlan => ({
  id,
  patientId,
  planId: plan.id,
  plan,
  teamId: plan.teamId ?? '',
  physicianUserId: 'doctor',
  issuedAt: Date.now(),
  isPause: plan.status === 'Paused',
  isCircle: !!plan.isCircle,
  isSynSystime: !!plan.isSynSystime,
  nodes: issuedNodes(id, plan.planNodes),
})

const UNIT_DAYS = { Day: 1, Week: 7, Month: 30, Year: 365 }
const nodeDays = ({ nodeTime = 0, nodeTimeType = 'Day' }: NodeTime) => nodeTime * UNIT_DAYS[nodeTimeType]

/** When a node (a day of a plan) is due; unknown without a baseline. */
export const dueAt = ({ beginAt }: IssuedPlan, node: NodeTime) =>
  beginAt === undefined ? undefined : dayjs(beginAt).add(nodeDays(node), 'day').hour(9).valueOf()

/** When a task is due: with its node, unless it was put off. */
export const taskDueAt = (issued: IssuedPlan, node: IssuedNode, { postponedTo }: IssuedTask) =>
  postponedTo ? dayjs(postponedTo).valueOf() : dueAt(issued, node)

/** The tasks of an issued plan whose day has passed, oldest first. */
export const pastTasks = (issued: IssuedPlan) =>
  issued.nodes.flatMap((node) =>
    node.tasks.filter((task) => (taskDueAt(issued, node, task) ?? Infinity) < daysAgo(0, '00:00')),
  )

interface History extends Partial<IssuedPlan> {
  /** The number of days since the plan's baseline. */
  days?: number
  /** How many of the latest tasks the patient left undone. */
  missed?: number
}

const LEADS: [patientId: string, planId: string, History][] = [
  [PATIENT.lung, PLAN.targeted, { days: 59, missed: 1 }],
  [PATIENT.lung, PLAN.surgery, { days: 390 }],
  [PATIENT.bowel, PLAN.chemo, { days: 20 }],
  // A plan without a baseline, so that its page asks for one.
  [PATIENT.stomach, PLAN.chemo, {}],
  // The plan of a patient who has joined a research project. Its page offers to switch to the project's plan.
  [PATIENT.longName, PLAN.targeted, { days: 2 }],
  [PATIENT.longName, PLAN.study, { days: 1, projectLabel: '肺癌真实世界研究' }],
  // The same two plans for data managers, who reach plans only through the offer to switch.
  [PATIENT.longName, PLAN.dataRoutine, { days: 2 }],
  [PATIENT.longName, PLAN.dataStudy, { days: 1, projectLabel: '肺癌真实世界研究' }],
  [PATIENT.breast, PLAN.breast, { days: 33 }],
  [PATIENT.dead, PLAN.chemo, { days: 200, missed: 3, isStop: true }],
  [PATIENT.transferred, PLAN.surgery, { days: 80 }],
  [PATIENT.unbound, PLAN.surgery, { days: 100, missed: 4 }],
]

/** The plan that suits a patient's treatment. */
function planFor({ disease, treatments }: Course) {
  if (treatments.includes('免疫治疗')) return PLAN.paused
  if (treatments.includes('化疗')) return PLAN.chemo
  return disease === '肺癌' && treatments.includes('靶向治疗') ? PLAN.targeted : PLAN.surgery
}

const CROWD_HISTORIES: History[] = [
  { days: 10 },
  { days: 16, missed: 1 },
  { days: 18 },
  {},
  { days: 35, missed: 3 },
  { days: 5 },
  { days: -4 },
]

export const issuedPlansIn = table((world): IssuedPlan[] => {
  const crowd = teamPatientsIn(world)
    .filter((row) => row.teamId === TEAM.main && row.status === 'Bind' && /\d$/.test(row.patientId))
    .slice(0, 20)
    .map(({ patientId }, index): (typeof LEADS)[number] => {
      const { course } = requireRow(patientsIn(world), patientId)
      return [patientId, planFor(course), CROWD_HISTORIES[index % CROWD_HISTORIES.length] ?? {}]
    })

  const all = [...LEADS, ...crowd].map(([patientId, planId, { days, missed = 0, ...rest }]) => {
    const issued: IssuedPlan = {
      ...issuedCopy(issuedPlanId(planId, patientId), requireRow(plansIn(world), planId), patientId),
      issuedAt: daysAgo(Math.max(days ?? 1, 1)),
      beginAt: days === undefined ? undefined : daysAgo(days, '00:00'),
      ...rest,
    }
    pastTasks(issued).forEach((task, index, tasks) => {
      const needsNoAnswer = task.taskType === 'Remind' || task.taskType === 'BackHospital'
      task.outcome = index >= tasks.length - missed ? 'UnDone' : needsNoAnswer ? 'sent' : 'Done'
    })
    return issued
  })

  all[0]?.nodes[3]?.remarks.push({
    id: 'remark-1',
    remark: '复查时加做心脏彩超，并评估皮疹是否需要减量。',
    createUserId: 'doctor',
    createUserName: '林知远',
    createTime: timeText(daysAgo(3, '16:40')),
  })
  return all
})
