import dayjs from 'dayjs'
import { dayOf, formatDate } from '@/common/dates'
import type { ExecStatus, ManagementPlanPatient, PlanNode, PlanPatientNode, PlanPatientTask } from '../api'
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
      const isUnsent = UNSENT.includes(task.execStatus)
      const isPaused = task.execStatus === 'Pause'
      return { before, after: hasOwnDay ? before : due, hasOwnDay, isUnsent, isPaused }
    })
  })
  const unsent = tasks.filter(({ isUnsent }) => isUnsent)
  const past = unsent.filter(({ after }) => after < today)
  return {
    /** The tasks that are still to come with the new baseline. Those that were put off keep their own date. */
    coming: unsent.filter(({ after }) => after >= today),
    past: past.length,
    /** The number of tasks that have gone out. They never do so again. */
    sent: tasks.length - unsent.length,
    /** The number of tasks still to come that the new baseline moves into the past, so that they are never sent. */
    lost: past.filter(({ before }) => before >= today).length,
    /**
     * Whether the plan starts over, as for the next course of a treatment: no task was still to come, or some that have
     * gone out get a date in the future.
     */
    startsAnew:
      unsent.every(({ before }) => before < today) ||
      tasks.some(({ before, after, isUnsent }) => !isUnsent && before <= today && after > today),
  }
}

type Effect = ReturnType<typeof baselineEffect>
type Dated = Pick<ManagementPlanPatient, 'beginTime' | 'isPause'>

/**
 * What a new baseline does to tasks, as texts. `due` tasks will go out on their planned day, and `postponed` ones on a
 * day of their own.
 */
function effectTexts(
  { beginTime, isPause }: Dated,
  { coming, past, sent, lost, startsAnew }: Effect,
  { due, postponed }: { due: number; postponed: number },
) {
  if (!beginTime) return past && !coming.length ? [`全部${past}个任务均已过期，不会发送`] : []
  if (lost) return [lostTasksText(lost)]
  if (!startsAnew) return []
  const next = due
    ? `将${isPause ? '在恢复计划后' : '按计划'}发送${due}个任务`
    : !postponed && '没有待发送的任务'
  return [next, sent && `已发送的${sent}个不会重发`]
}

/**
 * The text that tells the doctor which tasks a new baseline affects, to be confirmed before the baseline is saved;
 * undefined if there are none.
 */
export function baselineEffectText(plan: Dated, effect: Effect) {
  // In a paused plan all tasks are paused until it is resumed. A node that is paused alone stays paused.
  const tasks = effect.coming.filter(({ isPaused }) => plan.isPause || !isPaused)
  const postponed = tasks.filter(({ hasOwnDay }) => hasOwnDay).length
  const texts = effectTexts(plan, effect, { due: tasks.length - postponed, postponed })
  return [...texts, postponed && postponedTasksText(postponed)].filter(Boolean).join('，') || undefined
}

export const lostTasksText = (count: number) => `${count}个待执行的任务将过期，不会发送`
export const postponedTasksText = (count: number) => `${count}个延后过的任务仍保留延后的日期`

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

/** A patient's nodes as an edit of the plan leaves them, without the tasks that it adds. */
export const keptNodes = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  nodes.flatMap((node): PlanPatientNode[] => {
    const now = edited.find(({ id }) => id === node.id)
    if (!now) return []
    const { nodeTime, nodeTimeType } = now
    const managementPlanPatientTasks = tasksOf([node]).filter(({ id }) => idsIn([now]).includes(id))
    return [{ ...node, nodeTime, nodeTimeType, managementPlanPatientTasks }]
  })

/** The tasks that an edit of the plan keeps, each with the number of days by which the edit moves its node. */
const keptBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  keptNodes(edited, nodes).flatMap((node) => {
    const moved = nodeDays(node) - nodeDays(nodes.find(({ id }) => id === node.id) ?? {})
    return tasksOf([node]).map((task) => ({ task, moved, hasOwnDay: isPutOff(task, node) }))
  })

/**
 * The tasks that the patient loses by an edit of the plan: they are still to come, and the edit moves them into the
 * past.
 */
export const lostBy = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[], today?: string) =>
  keptBy(edited, nodes)
    .filter(
      ({ task, hasOwnDay, moved }) =>
        !hasOwnDay && isStillToSend(task, 0, today) && !isStillToSend(task, moved, today),
    )
    .map(({ task }) => task)

/** The tasks still to come that were put off, and so keep their own date although the edit moves their node. */
export const stayingIn = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  keptBy(edited, nodes).filter(({ task, hasOwnDay, moved }) => moved && hasOwnDay && isStillToSend(task))

/** Whether the patient has got a task. It is not sent again, wherever its node moves. */
export const hasGoneOut = ({ execStatus }: PlanPatientTask) => !UNSENT.includes(execStatus)

/** The tasks that the patient has got already, and whose node moves to a day still to come. */
export const sentBefore = (edited: readonly PlanNode[], nodes: readonly PlanPatientNode[]) =>
  keptBy(edited, nodes).filter(
    ({ task, moved }) =>
      moved && hasGoneOut(task) && isStillToSend({ ...task, execStatus: 'WaitingDo' }, moved),
  )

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
