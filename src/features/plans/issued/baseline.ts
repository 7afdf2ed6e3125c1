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
 * The text that says what the patient misses with a new baseline, and what does not go along, to be confirmed before it
 * is saved; undefined if there is nothing such.
 */
export function baselineEffectText(effect: ReturnType<typeof baselineEffect>) {
  const { coming, postponed, lost, again } = effect
  const missed =
    (lost && lostTasksText(lost)) ||
    (again && `已发送的${again}个任务不会重发`) ||
    (!coming && '没有待发送的任务')
  const kept = postponed && `${postponed}个延后过的任务仍保留延后的日期`
  return [missed, kept].filter(Boolean).join('，') || undefined
}

export const lostTasksText = (count: number) => `${count}个待执行的任务将过期，不会发送`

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

/**
 * The tasks that the patient loses by an edit of the plan: they are still to come, and the edit moves them into the
 * past.
 */
export const lostBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[], today?: string) =>
  edited.flatMap((now) => {
    const node = nodes.find(({ id }) => id === now.id)
    if (!node) return []
    const moved = nodeDays(now) - nodeDays(node)
    return tasksOf([node]).filter(
      (task) =>
        idsIn([now]).includes(task.id) &&
        !isPutOff(task, node) &&
        isStillToSend(task, 0, today) &&
        !isStillToSend(task, moved, today),
    )
  })

/** The tasks that an edit of the plan deletes. */
export const deletedBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  tasksOf(nodes).filter(({ id }) => !idsIn(edited).includes(id))

/** The dates of admission still to come. Each is stored in a back-to-hospital task, and deleted with it. */
export const admissionDays = (tasks: readonly PlanPatientTask[]) =>
  tasks.map(({ extData }) => dayOf(extData?.inHospitalDate)).filter((day) => day >= formatDate(Date.now()))

/**
 * Whether a task is still to be sent after its date has moved by `moved` days. A task without a date counts, too: its
 * plan has no baseline yet.
 */
export const isStillToSend = (
  { execStatus, planExecTime }: Pick<PlanPatientTask, 'execStatus' | 'planExecTime'>,
  moved = 0,
  today = formatDate(Date.now()),
) =>
  UNSENT.includes(execStatus) &&
  (!planExecTime || dayjs(dayOf(planExecTime)).add(moved, 'day').format('YYYY-MM-DD') >= today)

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
