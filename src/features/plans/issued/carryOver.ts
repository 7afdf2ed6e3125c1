import { dayOf } from '@/common/dates'
import { isUnfinished } from '@/common/issuedPlans'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { distinctPatientName, namesOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientNode, PlanPatientTask, TaskType } from '../api'
import { nodeDays, type PlanDraft } from '../plan'
import { TASK_LABELS } from '../tasks'
import { admissionDays, isStillToSend, isPutOff } from './baseline'
import { requestNodes } from './nodes'

/**
 * Patients with dates as text, such as "杜远志（2026-12-29）、石决明（2026-12-30、2027-01-13）"; empty if no patient has a date.
 */
function daysText(rows: readonly (Pick<ManagementPlanPatient, 'patient'> & { days: string[] })[]) {
  const patients = rows.map(({ patient }) => patient)
  return rows
    .filter(({ days }) => days.length)
    .map(
      ({ patient, days }) => `${distinctPatientName(patient, patients)}（${[...new Set(days)].join('、')}）`,
    )
    .join('、')
}

/** Lists patients with the dates of their back-to-hospital tasks, in the form that `daysText` gives. */
export const backHospitalText = (
  rows: readonly (Pick<ManagementPlanPatient, 'patient'> & { tasks: PlanPatientTask[] })[],
) =>
  daysText(
    rows.map(({ patient, tasks }) => {
      const returns = tasks.filter(({ execType }) => execType === 'BackHospital')
      return { patient, days: returns.map(({ planExecTime }) => dayOf(planExecTime) || '未设置基线') }
    }),
  )

/** The sentence that names the dead patients whose plans would send reminders again. */
export function revivedText(runs: readonly ManagementPlanPatient[]) {
  const dead = runs.filter(({ patient }) => patient?.isDeath)
  return dead.length && `此操作会使已去世患者的计划继续发送提醒：${namesOf(dead)}`
}

export const mayLoseTasks = (run: ManagementPlanPatient) => isUnfinished(run) && !run.patient?.isDeath

/** The nodes of each issued plan, by the plan's id. */
type OwnNodes = ReadonlyMap<string, PlanPatientNode[]>

/**
 * Reads the nodes of each patient's issued plan, since it may differ from the team's plan. Plans that can't be read are
 * missing in the map.
 */
export async function readOwnNodes(runs: readonly ManagementPlanPatient[]): Promise<OwnNodes> {
  const own = new Map<string, PlanPatientNode[]>()
  const options = { showLoading: true, showError: false }
  const read = runs.filter(mayLoseTasks).map(async ({ id }) => {
    const reply = await requestNodes(id, options).catch(ignoreNetworkError)
    const nodes = reply && rowsOf(reply)
    if (nodes) own.set(id, nodes)
  })
  await Promise.all(read)
  return own
}

/** Whether the edit switches on `isSynSystime`, which takes each patient's baseline from his records. */
export const isRebased = (before: PlanDraft, edited: PlanDraft) => edited.isSynSystime && !before.isSynSystime

interface DueTask {
  id?: string
  kind?: TaskType
  /** On which day after the baseline the task is due; negative before the baseline. */
  days: number
}

const dueTasks = ({ planNodes }: PlanDraft): DueTask[] =>
  planNodes.flatMap((node) =>
    (node.planNodeTaskList ?? []).map(({ id, taskType: kind }) => ({ id, kind, days: nodeDays(node) })),
  )

/**
 * Whether a task of the team's plan is still to come for a patient. Without a baseline it has no date yet, and counts
 * as still to come.
 */
const isToCome = ({ beginTime }: ManagementPlanPatient, { days }: DueTask) =>
  isStillToSend({ execStatus: 'WaitingDo', planExecTime: beginTime }, days)

/**
 * Matches the tasks of two versions of a plan. Both tasks of a pair are of one kind, and the pairs with the nearest
 * days are made first.
 */
function pairUp(tasks: readonly DueTask[], others: readonly DueTask[]) {
  const pairs = tasks.flatMap((task) =>
    others
      .filter(({ kind }) => kind === task.kind)
      .map((other) => ({ task, other, gap: Math.abs(other.days - task.days) })),
  )
  const paired = new Map<DueTask, DueTask>()
  for (const { task, other } of pairs.sort((one, two) => one.gap - two.gap))
    if (!paired.has(task) && !paired.has(other)) paired.set(task, other).set(other, task)
  return paired
}

/**
 * Finds what a patient's issued plan gains and loses if the edit of the team's plan is carried over to it:
 * - `gained`: tasks that the team's plan had before and the patient's plan lacks. They are added to it.
 * - `tasks`: tasks still to come that only this patient loses, not those that the edit deletes for everybody.
 * - `staying`: tasks still to come that were put off, and so keep their own date although the edit moves their node.
 * - `moved`: tasks still to come that have a date of their own in this patient's plan, or of an edit that was not carried
 *   over. They get the date of the team's plan.
 * - `days`: dates of admission that are deleted along with their back-to-hospital task.
 * - `isLate`: whether the edit adds a task whose date has passed for this patient.
 */
function effectsOf(before: PlanDraft, edited: PlanDraft) {
  const [known, planned] = [dueTasks(before), dueTasks(edited)]
  const changes = pairUp(known, planned)
  const added = planned.filter((task) => !changes.has(task))

  return (run: ManagementPlanPatient, nodes?: readonly PlanPatientNode[]) => {
    const own = (nodes ?? []).flatMap((node) =>
      (node.managementPlanPatientTasks ?? []).map((task) => {
        return { task, isPutOff: isPutOff(task, node), kind: task.execType, days: nodeDays(node) }
      }),
    )
    const ofTeam = pairUp(own, known)
    const isLost = (one: (typeof own)[number]) => {
      const former = ofTeam.get(one)
      if (!former) return !added.some(({ kind, days }) => kind === one.kind && days === one.days)
      const next = changes.get(former)
      // A task is lost if the edit moves it into the past. It does not count if the edit changes the baseline, too: the
      // task's new date is not known here.
      return (
        next && !one.isPutOff && !isRebased(before, edited) && !isStillToSend(one.task, next.days - one.days)
      )
    }
    /**
     * The same task in the edited plan. One that was deleted and added again is another task: patients get it anew, and
     * what was arranged for the former one is gone.
     */
    const keptTask = (one: DueTask) => {
      const former = ofTeam.get(one)
      return former && planned.find(({ id }) => id === former.id)
    }
    const isLeftBehind = (one: (typeof own)[number]) => {
      const next = keptTask(one)
      return next && one.isPutOff && next.days !== one.days
    }
    const isMovedBack = (one: (typeof own)[number]) => {
      const former = ofTeam.get(one)
      const next = former && changes.get(former)
      const isOwn = one.isPutOff ? !keptTask(one) : former?.days !== one.days && next?.days !== one.days
      return next && isOwn && !isLost(one)
    }
    const isGained = (one: DueTask) => {
      const next = !ofTeam.has(one) && changes.get(one)
      return next && isToCome(run, next)
    }
    return {
      gained: nodes ? known.filter(isGained) : [],
      tasks: own.filter((one) => isStillToSend(one.task) && isLost(one)).map(({ task }) => task),
      staying: own.filter((one) => isStillToSend(one.task) && isLeftBehind(one)).map(({ task }) => task),
      moved: own.filter((one) => isStillToSend(one.task) && isMovedBack(one)).map(({ task }) => task),
      days: admissionDays(own.filter((one) => !keptTask(one)).map(({ task }) => task)),
      isLate: !isRebased(before, edited) && added.some((task) => !isToCome(run, task)),
    }
  }
}

function teamEffectText(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  edited: PlanDraft,
  own: OwnNodes,
) {
  const affected = runs.filter(mayLoseTasks)
  const effectOn = effectsOf(before, edited)
  const effects = affected.map((run) => ({ patient: run.patient, ...effectOn(run, own.get(run.id)) }))
  const losers = effects.filter(({ tasks }) => tasks.length)
  const returns = backHospitalText(effects)
  const staying = backHospitalText(effects.map((each) => ({ ...each, tasks: each.staying })))
  const moved = backHospitalText(effects.map((each) => ({ ...each, tasks: each.moved })))
  const admissions = daysText(effects)
  const late = effects.filter(({ isLate }) => isLate)
  const gainers = effects.filter(({ gained }) => gained.length)
  const gains = gainers.flatMap(({ gained }) => gained.map(({ kind }) => kind && TASK_LABELS[kind]))
  const circling = affected.filter(
    ({ isCircle }) => before.isCircle && edited.isCircle && isCircle !== undefined && !isCircle,
  )
  // A finished plan resumes if it gets a task that is still to come.
  const revived = runs.filter(
    (run) => run.status === 'Finished' && dueTasks(edited).some((task) => isToCome(run, task)),
  )
  const unread = affected.filter(({ id }) => !own.has(id))
  return [
    isRebased(before, edited) && '患者的基线时间也将更新为最新的系统时间，更新后日期已过的任务不会发送。',
    losers.length &&
      `若同步，${namesOf(losers, effects)}有任务不会再发送。${returns && `其中回院提醒：${returns}`}`,
    staying && `若同步，以下延后过的回院提醒仍保留延后的日期：${staying}`,
    moved && `若同步，以下回院提醒将改为模板的日期：${moved}`,
    admissions && `以下入院预约将被删除：${admissions}`,
    gainers.length &&
      `若同步，${namesOf(gainers, effects)}还会收到现在没有的任务：${[...new Set(gains)].join('、')}。`,
    circling.length && `若同步，${namesOf(circling, affected)}已单独关闭的循环将重新开启。`,
    late.length && `${namesOf(late, effects)}的新任务日期已过，不会发送。`,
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
