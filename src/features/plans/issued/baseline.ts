import dayjs from 'dayjs'
import { dayOf, formatDate } from '@/common/dates'
import type { ExecStatus, ManagementPlanPatient, PlanNode, PlanPatientNode, PlanPatientTask } from '../api'
import { nodeDays } from '../plan'

const UNSENT: (ExecStatus | undefined)[] = ['WaitingDo', 'Pause', 'Expired']

export const tasksOf = (nodes: readonly PlanPatientNode[]) =>
  nodes.flatMap((node) => node.managementPlanPatientTasks ?? [])

/** It has a day of its own, wherever its node moves. */
export const isPutOff = (
  { planExecTime }: Pick<PlanPatientTask, 'planExecTime'>,
  node: Pick<PlanPatientNode, 'planExecTime'>,
) => dayOf(planExecTime) !== dayOf(node.planExecTime)

/** What a baseline on that day makes of the tasks that have not gone out. */
export function baselineEffect(
  nodes: readonly PlanPatientNode[],
  day: string,
  today = formatDate(Date.now()),
) {
  const tasks = nodes.flatMap((node) => {
    const due = dayjs(day).add(nodeDays(node), 'day').format('YYYY-MM-DD')
    const unsent = tasksOf([node]).filter(({ execStatus }) => UNSENT.includes(execStatus))
    return unsent.map((task) => {
      const before = dayOf(task.planExecTime)
      const hasOwnDay = isPutOff(task, node)
      return { before, after: hasOwnDay ? before : due, hasOwnDay }
    })
  })
  const past = tasks.filter(({ after }) => after < today)
  const hasBegun = tasksOf(nodes).some(({ execStatus }) => !UNSENT.includes(execStatus))
  return {
    ahead: tasks.length - past.length,
    past: past.length,
    /** Of those in the past, the ones that are still ahead now. */
    lost: past.filter(({ before }) => before >= today).length,
    /** Of those ahead, the ones that stay on the day to which they were put off. */
    staying: tasks.filter(({ after, hasOwnDay }) => hasOwnDay && after >= today).length,
    /** As for the next course of a treatment, or after the plan's last task. */
    startsAnew: tasks.every(({ before }) => before < today) || (hasBegun && day > today),
  }
}

type Effect = ReturnType<typeof baselineEffect>
type Dated = Pick<ManagementPlanPatient, 'beginTime' | 'isPause'>

function lossesOf({ beginTime, isPause }: Dated, { ahead, past, lost, startsAnew }: Effect) {
  if (!beginTime) return past && !ahead ? `全部${past}个任务均已过期，不会发送` : undefined
  if (startsAnew)
    return ahead
      ? `将${isPause ? '在恢复计划后' : '按计划'}发送${ahead}个任务，已发送的不会重发`
      : '没有待发送的任务'
  return lost ? lossText(lost) : undefined
}

/** What the doctor has to know before the day is set; undefined if all that is to come moves with it. */
export const consequenceOf = (plan: Dated, effect: Effect) =>
  [lossesOf(plan, effect), effect.staying && stayingText(effect.staying)].filter(Boolean).join('，') ||
  undefined

export const lossText = (count: number) => `${count}个待执行的任务将过期，不会发送`
export const stayingText = (count: number) => `${count}个延后过的任务仍按延后的日期发送`

/** For a change to a plan that is paused, whatever its dates are now. */
export const PAUSED_NOTICE = '更新成功，恢复整个计划后才会发送'

export const pastNotice = (count: number) => (count ? `更新成功，${count}个任务的日期已过` : '更新成功')

/** For whoever was asked nothing: a day of another year shows here. */
export const noticeOf = (day: string, { past }: { past: number }) =>
  day > formatDate(Date.now()) ? `更新成功，计划从${day}开始执行` : pastNotice(past)

const idsIn = (nodes: readonly PlanNode[]) =>
  nodes.flatMap(({ planNodeTaskList = [] }) => planNodeTaskList.map(({ id }) => id))

/** The tasks that an edit of the plan keeps, each with the days by which it moves their node. */
const keptBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  nodes.flatMap((node) => {
    const now = edited.find(({ id }) => id === node.id) ?? {}
    const moved = nodeDays(now) - nodeDays(node)
    return tasksOf([node])
      .filter(({ id }) => idsIn([now]).includes(id))
      .map((task) => ({ task, moved, hasOwnDay: isPutOff(task, node) }))
  })

/** Those of them that it takes from the patient: still to come as the plan stands, and before today as it is edited. */
export const lostBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[], today?: string) =>
  keptBy(edited, nodes)
    .filter(
      ({ task, hasOwnDay, moved }) => !hasOwnDay && isAhead(task, 0, today) && !isAhead(task, moved, today),
    )
    .map(({ task }) => task)

/** Those still to come that it leaves on the day to which they were put off, though it moves their node. */
export const stayingIn = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  keptBy(edited, nodes).filter(({ task, hasOwnDay, moved }) => moved && hasOwnDay && isAhead(task))

/** The tasks that an edit of the plan deletes. */
export const deletedBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  tasksOf(nodes).filter(({ id }) => !idsIn(edited).includes(id))

/** The days of admission still to come, which are kept with a return. */
export const admissionDays = (tasks: readonly PlanPatientTask[]) =>
  tasks.map(({ extData }) => dayOf(extData?.inHospitalDate)).filter((day) => day >= formatDate(Date.now()))

/** Still to be sent, also once its day has moved by so many. Without a baseline it has none yet. */
export const isAhead = (
  { execStatus, planExecTime }: Pick<PlanPatientTask, 'execStatus' | 'planExecTime'>,
  moved = 0,
  today = formatDate(Date.now()),
) =>
  UNSENT.includes(execStatus) &&
  (!planExecTime || dayjs(dayOf(planExecTime)).add(moved, 'day').format('YYYY-MM-DD') >= today)

/** The tasks that have not gone out although their day has passed. */
export const passedTasks = (nodes: readonly PlanPatientNode[]) =>
  tasksOf(nodes).filter((task) => UNSENT.includes(task.execStatus) && !isAhead(task))

/** What a team's plan tells about a patient with that baseline. It doesn't know what has gone out. */
export const expectedNodes = (nodes: readonly PlanNode[], beginTime?: string): PlanPatientNode[] =>
  nodes.map(({ id = '', planNodeTaskList = [], ...time }) => {
    const due = beginTime && dayjs(dayOf(beginTime)).add(nodeDays(time), 'day')
    const planExecTime = due ? due.format('YYYY-MM-DD') : undefined
    const managementPlanPatientTasks = planNodeTaskList.map((task) => ({
      id: task.id ?? '',
      execType: task.taskType,
      execStatus: 'WaitingDo' as const,
      planExecTime,
    }))
    return { ...time, id, planExecTime, managementPlanPatientTasks }
  })

/** The tasks that an edit adds on a day that has passed. */
export function addedTooLate(edited: readonly PlanNode[], before: readonly PlanNode[], beginTime?: string) {
  return passedTasks(expectedNodes(edited, beginTime)).filter(({ id }) => !idsIn(before).includes(id))
}
