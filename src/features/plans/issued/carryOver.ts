import { isUnfinished } from '@/common/issuedPlans'
import { namesOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientNode, TaskType } from '../api'
import { nodeDays, type PlanDraft } from '../plan'
import { admissionDays, hasGoneOut, isStillToSend, isPutOff } from './baseline'
import { daysText, returnDay } from './daysText'
import type { OwnNodes } from './nodes'

/** The sentence that names the dead patients whose plans would send reminders again. */
function revivedText(runs: readonly ManagementPlanPatient[]) {
  const dead = runs.filter(({ patient }) => patient?.isDeath)
  return dead.length && `此操作会使已去世患者的计划继续发送提醒：${namesOf(dead)}`
}

/**
 * Whether a patient may still expect something from an issued plan. A finished one may have led to an admission that is
 * still to come.
 */
export const mayExpectMore = ({ status, patient }: ManagementPlanPatient) =>
  status !== 'Stopped' && !patient?.isDeath
export const mayLoseTasks = (run: ManagementPlanPatient) => isUnfinished(run) && mayExpectMore(run)

/** Whether the edit switches on `isSynSystime`, which takes each patient's baseline from his records. */
export const isRebased = (before: Pick<ManagementPlanPatient, 'isSynSystime'>, edited: PlanDraft) =>
  edited.isSynSystime && !before.isSynSystime

interface DueTask {
  id?: string
  kind?: TaskType
  /** On which day after the baseline the task is due; negative before the baseline. */
  days: number
  text?: string
}

const dueTasks = ({ planNodes }: PlanDraft): DueTask[] =>
  planNodes.flatMap((node) =>
    (node.planNodeTaskList ?? []).map(({ id, taskType: kind, content: text }) => {
      return { id, kind, days: nodeDays(node), text }
    }),
  )

const ownTasks = (nodes: readonly PlanPatientNode[]) =>
  nodes.flatMap((node) =>
    (node.managementPlanPatientTasks ?? []).map((task) => {
      const { execType: kind, extData } = task
      return { task, kind, days: nodeDays(node), text: extData?.content, isPutOff: isPutOff(task, node) }
    }),
  )

type OwnTask = ReturnType<typeof ownTasks>[number]

/**
 * Whether a task of the team's plan is still to come for a patient. Without a baseline it has no date yet, and counts
 * as still to come.
 */
const isToCome = ({ beginTime }: ManagementPlanPatient, { days }: DueTask) =>
  isStillToSend({ execStatus: 'WaitingDo', planExecTime: beginTime }, days)

const isOfSameDay = (one: DueTask) => (other: DueTask) => other.kind === one.kind && other.days === one.days
/** Whether two tasks send the same on the same day. Their texts count only if both have one. */
const isAlike = (one: DueTask) => (other: DueTask) =>
  isOfSameDay(one)(other) && (!one.text || !other.text || other.text === one.text)

/**
 * Finds what an edit of the team's plan does to a patient's tasks of one kind if it is carried over. The lists hold the
 * tasks that the patient has, those of the team's plan before the edit, and those of the edited plan.
 * - `isOwn`: whether the patient has other days than the team's plan. Which of his tasks the server takes for which is not
 *   known then.
 * - `isSent`: whether a task that he has got already has a later day in the edited plan.
 * - `isLate`: whether a task that he has not got yet has a date that has passed for him in the edited plan.
 * - `lost`: the tasks still to come that he may lose.
 */
function changesOf(run: ManagementPlanPatient, own: OwnTask[], known: DueTask[], planned: DueTask[]) {
  const isIn = (tasks: DueTask[]) => (one: DueTask) => tasks.some(({ days }) => days === one.days)
  const isDue = (task: DueTask) => isToCome(run, task)
  const coming = own.filter(({ task }) => isStillToSend(task))
  // A patient's tasks have other ids than those of the team's plan, so a task is found by its day.
  if (!own.every(isIn(known)) || !known.every((task) => isIn(own)(task) || !isDue(task))) {
    const isOwn = !own.every(isIn(planned)) || !planned.every(isIn(own))
    return { isOwn, isSent: false, isLate: false, lost: isOwn ? coming : [] }
  }
  const formerOf = (task: DueTask) => {
    const former = known.find(({ id }) => id && id === task.id)
    return former ? own.filter(({ days }) => days === former.days) : []
  }
  const isSent = planned.some(
    (task) => isDue(task) && formerOf(task).some((one) => one.days !== task.days && hasGoneOut(one.task)),
  )
  const isLate = planned.some(
    (task) => !isDue(task) && formerOf(task).every((one) => isDue(one) && !hasGoneOut(one.task)),
  )
  const isKept = (one: OwnTask) =>
    planned.some((task) => task.days === one.days && formerOf(task).includes(one))
  return { isOwn: false, isSent, isLate, lost: isSent || isLate ? coming.filter((one) => !isKept(one)) : [] }
}

/**
 * Finds what happens to a patient's issued plan if the edit of the team's plan is carried over to it:
 * - `isOverwritten`: whether the patient's plan differs from the team's, in its days, its switches or a text still to come.
 * - `days`: dates of returns to hospital and of admissions that were arranged for this patient, or that he may lose. Which
 *   of them the server keeps is not known, whatever the edit.
 * - `isSent` and `isLate`: see `changesOf`.
 * - `isNewBaseline`: whether the edit takes the patient's baseline from his records from now on.
 */
function effectsOf(before: PlanDraft, edited: PlanDraft) {
  const [known, planned] = [dueTasks(before), dueTasks(edited)]
  return (issued: ManagementPlanPatient, nodes?: readonly PlanPatientNode[]) => {
    const own = ownTasks(nodes ?? [])
    const { isCircle = before.isCircle, isSynSystime = before.isSynSystime } = issued
    const isNewBaseline = isRebased({ isSynSystime }, edited)
    const run = isNewBaseline ? { ...issued, beginTime: undefined } : issued
    // A finished plan resumes if it gets a task that is still to come.
    const isKnown = !!nodes && (isUnfinished(issued) || planned.some((task) => isToCome(issued, task)))
    const kinds = isKnown ? [...new Set([...own, ...known, ...planned].map(({ kind }) => kind))] : []
    const changes = kinds.map((kind) => {
      const ofKind = <T extends DueTask>(tasks: T[]) => tasks.filter((task) => task.kind === kind)
      return changesOf(run, ofKind(own), ofKind(known), ofKind(planned))
    })
    const lost = changes.flatMap((change) => change.lost)
    const hasOwnSwitches = !!isCircle !== before.isCircle || !!isSynSystime !== before.isSynSystime
    const hasOwnTexts =
      own.some((one) => isStillToSend(one.task) && !known.concat(planned).some(isAlike(one))) ||
      planned.some((task) => isToCome(run, task) && known.some(isAlike(task)) && !own.some(isAlike(task)))
    return {
      isNewBaseline,
      isOverwritten: isKnown && (changes.some(({ isOwn }) => isOwn) || hasOwnSwitches || hasOwnTexts),
      days: own.flatMap((one) => {
        const isReturn = one.kind === 'BackHospital' && isStillToSend(one.task)
        const mayBeLost = isReturn && (one.isPutOff || lost.includes(one))
        return [...(mayBeLost ? [returnDay(one.task)] : []), ...admissionDays([one.task])]
      }),
      isSent: changes.some(({ isSent }) => isSent),
      isLate: changes.some(({ isLate }) => isLate),
    }
  }
}

function teamEffectText(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  edited: PlanDraft,
  own: OwnNodes,
) {
  const affected = runs.filter(mayExpectMore)
  const effectOn = effectsOf(before, edited)
  const effects = affected.map((run) => ({ patient: run.patient, ...effectOn(run, own.get(run.id)) }))
  const overwritten = effects.filter(({ isOverwritten }) => isOverwritten)
  const late = effects.filter(({ isLate }) => isLate)
  const sent = effects.filter(({ isSent }) => isSent)
  const days = daysText(effects)
  // A finished plan resumes if it is repeated, or gets a task that is still to come.
  const revived = runs.filter(
    (run) =>
      run.status === 'Finished' && (edited.isCircle || dueTasks(edited).some((task) => isToCome(run, task))),
  )
  const unread = affected.filter(({ id }) => !own.has(id))
  return [
    effects.some(({ isNewBaseline }) => isNewBaseline) &&
      '患者的基线时间也将更新为最新的系统时间，更新后日期已过的任务不会发送。',
    overwritten.length &&
      `若同步，${namesOf(overwritten, effects)}的计划与模板不同，将改为与模板一致，请在同步后核对。`,
    late.length && `若同步，${namesOf(late, effects)}有任务的日期已过，不会发送。`,
    sent.length && `若同步，${namesOf(sent, effects)}已收到的任务改期后不会重发。`,
    days && `以下回院提醒或入院预约可能改期或取消，请记下，同步后核对：\n${days}`,
    revivedText(revived),
    unread.length && `未能读取${namesOf(unread)}的管理计划，若同步，其回院提醒可能不会再发送。`,
  ]
    .filter(Boolean)
    .join('\n')
}

/**
 * The question whether patients who already have the team's plan get its change, too. It says what else that does to
 * them.
 */
export function carryOverQuestion(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  edited: PlanDraft,
  own: OwnNodes,
) {
  const count = new Set(runs.map(({ patientId }) => patientId)).size
  const question = `是否将此修改同步至已关联此模板的${count ? `${count}名` : ''}患者？若同步，患者的自定义管理计划，将被覆盖`
  const effect = teamEffectText(runs, before, edited, own)
  return effect ? `${question}。\n${effect}` : question
}
