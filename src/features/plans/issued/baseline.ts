import dayjs from 'dayjs'
import { dayOf, formatDate } from '@/common/dates'
import type { ExecStatus, PlanNode, PlanPatientNode, PlanPatientTask } from '../api'
import { nodeDays } from '../plan'

const UNSENT: (ExecStatus | undefined)[] = ['WaitingDo', 'Pause', 'Expired']

export const tasksOf = (nodes: readonly PlanPatientNode[]) =>
  nodes.flatMap((node) => node.managementPlanPatientTasks ?? [])

/** Whether a task was put off: its date differs from its node's date, and stays when the node moves. */
export const isPutOff = (
  { planExecTime }: Pick<PlanPatientTask, 'planExecTime'>,
  node: Pick<PlanPatientNode, 'planExecTime'>,
) => dayOf(planExecTime) !== dayOf(node.planExecTime)

/** What a new baseline `day` does to the tasks of a plan. */
export function baselineEffect(
  nodes: readonly PlanPatientNode[],
  day: string,
  today = formatDate(Date.now()),
) {
  const tasks = nodes.flatMap((node) => {
    const due = dayjs(day).add(nodeDays(node), 'day').format('YYYY-MM-DD')
    return tasksOf([node]).map((task) => {
      const before = dayOf(task.planExecTime)
      const hasOwnDay = isPutOff(task, node)
      return {
        before,
        after: hasOwnDay ? before : due,
        hasOwnDay,
        isUnsent: UNSENT.includes(task.execStatus),
      }
    })
  })
  const unsent = tasks.filter(({ isUnsent }) => isUnsent)
  const past = unsent.filter(({ after }) => after < today)
  return {
    coming: unsent.length - past.length,
    /** The number of tasks still to come that were put off, and keep their own date whatever the baseline is. */
    postponed: unsent.filter(({ after, hasOwnDay }) => hasOwnDay && after >= today).length,
    past: past.length,
    /** The number of tasks still to come that the new baseline moves into the past, so that they are never sent. */
    lost: past.filter(({ before }) => before >= today).length,
    /** The number of tasks that have gone out and get a date in the future, as for the next course of a treatment. */
    again: tasks.filter(({ before, after, isUnsent }) => !isUnsent && before <= today && after > today)
      .length,
  }
}

/**
 * The text that says what the patient misses when the tasks get new dates, and what does not go along. Empty if there
 * is nothing such.
 */
export function newDatesText({ postponed, lost, again }: ReturnType<typeof baselineEffect>) {
  const missed = lost ? `${lost}个待执行的任务将过期，不会发送` : again && `已发送的${again}个任务不会重发`
  const kept = postponed && `${postponed}个延后过的任务仍保留延后的日期`
  return [missed, kept].filter(Boolean).join('，')
}

/** The text to be confirmed before a new baseline is saved; undefined if there is nothing to say. */
export const baselineEffectText = (effect: ReturnType<typeof baselineEffect>) =>
  newDatesText(effect) || (effect.coming ? undefined : '没有待发送的任务')

/** The toast after a change to a paused plan, which sends nothing until it is resumed. */
export const PAUSED_NOTICE = '更新成功，恢复整个计划后才会发送'

export const passedTasksNotice = (count: number) =>
  count ? `更新成功，${count}个任务的日期已过` : '更新成功'

/**
 * The text of the toast after a baseline was set, or a plan resumed, if nothing had to be confirmed. It names a
 * baseline in the future, so that the doctor notices a wrong year.
 */
export const baselineNotice = (day: string, { past }: { past: number }) =>
  day > formatDate(Date.now()) ? `更新成功，计划从${day}开始执行` : passedTasksNotice(past)

const idsIn = (nodes: readonly PlanNode[]) =>
  nodes.flatMap(({ planNodeTaskList = [] }) => planNodeTaskList.map(({ id }) => id))

/** The patient's nodes that an edit of the plan moves, with their new time and the tasks that stay in them. */
export const movedBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  edited.flatMap((now) => {
    const node = nodes.find(({ id }) => id === now.id)
    if (!node || nodeDays(now) === nodeDays(node)) return []
    const { nodeTime, nodeTimeType } = now
    const managementPlanPatientTasks = tasksOf([node]).filter(({ id }) => idsIn([now]).includes(id))
    return { ...node, nodeTime, nodeTimeType, managementPlanPatientTasks }
  })

/** The tasks that an edit of the plan deletes. */
export const deletedBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  tasksOf(nodes).filter(({ id }) => !idsIn(edited).includes(id))

/** The dates of admission still to come. Each is stored in a back-to-hospital task, and deleted with it. */
export const admissionDays = (tasks: readonly PlanPatientTask[]) =>
  tasks.map(({ extData }) => dayOf(extData?.inHospitalDate)).filter((day) => day >= formatDate(Date.now()))

/** Whether a task is still to be sent. One without a date counts, too: its plan has no baseline yet. */
export const isStillToSend = ({
  execStatus,
  planExecTime,
}: Pick<PlanPatientTask, 'execStatus' | 'planExecTime'>) =>
  UNSENT.includes(execStatus) && (!planExecTime || dayOf(planExecTime) >= formatDate(Date.now()))

/** The tasks that have not gone out although their day has passed. */
export const passedTasks = (nodes: readonly PlanPatientNode[]) =>
  tasksOf(nodes).filter((task) => UNSENT.includes(task.execStatus) && !isStillToSend(task))

/**
 * The nodes of a team's plan, with their dates for a patient with this baseline. All tasks count as unsent, since the
 * team's plan does not know what was sent.
 */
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

/** The tasks that an edit adds with a date in the past. */
export function addedTooLate(edited: readonly PlanNode[], before: readonly PlanNode[], beginTime?: string) {
  return passedTasks(expectedNodes(edited, beginTime)).filter(({ id }) => !idsIn(before).includes(id))
}
