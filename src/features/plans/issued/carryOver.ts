import { dayOf } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { nameAmong, namesOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanNode, PlanPatientNode, PlanPatientTask } from '../api'
import { goesOn } from '../issue'
import { nodeKey, sortNodes, type PlanDraft } from '../plan'
import { isAhead, lostBy } from './baseline'
import { requestNodes } from './nodes'

interface PatientTasks extends Pick<ManagementPlanPatient, 'patient'> {
  tasks: PlanPatientTask[]
}

const isReturn = ({ execType }: PlanPatientTask) => execType === 'BackHospital'

/** "杜远志（2026-12-29）、石决明（2026-12-30、2027-01-13）"; empty if there is no return among the tasks. */
export function returnsText(rows: readonly PatientTasks[]) {
  const patients = rows.map(({ patient }) => patient)
  return rows
    .map(({ patient, tasks }) => ({ patient, returns: tasks.filter(isReturn) }))
    .filter(({ returns }) => returns.length)
    .map(({ patient, returns }) => {
      const days = returns.map(({ planExecTime }) => dayOf(planExecTime))
      return `${nameAmong(patient, patients)}（${days.join('、')}）`
    })
    .join('、')
}

/** A plan of his that has a baseline and goes on. */
export const mayLose = (run: ManagementPlanPatient) => goesOn(run) && !run.patient?.isDeath && !!run.beginTime

/** The nodes of an issued plan, by its id. */
type OwnNodes = ReadonlyMap<string, PlanPatientNode[]>

/** Each patient's nodes are read, for he may have days and tasks of his own. Whose can't be read is left out. */
export async function readOwnNodes(runs: readonly ManagementPlanPatient[]): Promise<OwnNodes> {
  const own = new Map<string, PlanPatientNode[]>()
  const options = { showLoading: true, showError: false }
  const read = runs.filter(mayLose).map(async ({ id }) => {
    const reply = await requestNodes(id, options).catch(ignoreNetworkError)
    const nodes = reply && rowsOf(reply)
    if (nodes) own.set(id, nodes)
  })
  await Promise.all(read)
  return own
}

/** A patient's own nodes under the ids of the team's plan. One that has moved stands for the next that has no match. */
function matched(own: readonly PlanPatientNode[], planNodes: readonly PlanNode[]): PlanPatientNode[] {
  const sorted = sortNodes(planNodes).filter(({ id }) => id)
  const moved = sorted.filter((node) => !own.some((other) => nodeKey(other) === nodeKey(node)))
  return own.map((node) => {
    const planned = sorted.find((other) => nodeKey(other) === nodeKey(node)) ?? moved.shift()
    const idOf = ({ execType }: PlanPatientTask) =>
      planned?.planNodeTaskList?.find(({ taskType }) => taskType === execType)?.id
    const tasks = node.managementPlanPatientTasks?.map((task) => ({ ...task, id: idOf(task) ?? '' }))
    return { ...node, id: planned?.id ?? '', managementPlanPatientTasks: tasks }
  })
}

/** What a patient has beyond the team's plan and still waits for. */
const ownTasks = (now: readonly PlanPatientNode[], teamNodes: readonly PlanNode[]) =>
  now.flatMap((node) => {
    const planned = teamNodes
      .filter((other) => nodeKey(other) === nodeKey(node))
      .flatMap(({ planNodeTaskList = [] }) => planNodeTaskList)
    const own = node.managementPlanPatientTasks?.filter(
      ({ id, execType }) => !id && !planned.some(({ taskType }) => taskType === execType),
    )
    return own?.filter(isAhead) ?? []
  })

function teamLossText(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  { planNodes }: PlanDraft,
  own: OwnNodes,
) {
  const affected = runs.filter(mayLose)
  const losses = affected
    .map(({ id, patient }) => {
      const now = matched(own.get(id) ?? [], before.planNodes)
      return {
        patient,
        tasks: [...lostBy(planNodes, now), ...ownTasks(now, [...before.planNodes, ...planNodes])],
      }
    })
    .filter(({ tasks }) => tasks.length)
  const returns = returnsText(losses)
  const unread = affected.filter(({ id }) => !own.has(id))
  return [
    losses.length &&
      `若同步，${losses.length}名患者有任务不会再发送。${returns && `其中回院提醒：${returns}`}`,
    unread.length && `未能读取${namesOf(unread)}的管理计划，若同步，其回院提醒可能不会再发送。`,
  ]
    .filter(Boolean)
    .join('\n')
}

/** Asks whether the patients who have a team's plan get its change too, and says what that takes from them. */
export function carryOverQuestion(
  runs: readonly ManagementPlanPatient[],
  before: PlanDraft,
  edited: PlanDraft,
  own: OwnNodes,
) {
  const count = new Set(runs.map(({ patientId }) => patientId)).size
  const question = `是否将此修改同步至已关联此模板的${count ? `${count}名` : ''}患者？若同步，患者的自定义管理计划，将被覆盖`
  const isRebased = edited.isSynSystime && !before.isSynSystime
  const effect = isRebased
    ? '患者的基线时间也将更新为最新的系统时间。'
    : teamLossText(runs, before, edited, own)
  return effect ? `${question}。\n${effect}` : question
}
