import { dayOf } from '@/common/dates'
import { ignoreNetworkError } from '@/common/server/httpClient'
import type { PlanPatientNode } from '../api'
import { plansIssuedFrom } from '../issue'
import { nodeDays, type PlanDraft } from '../plan'
import { admissionDays, isPutOff, isStillToSend } from './baseline'
import { hasDaysToCome, namedDays } from './namedDays'

/**
 * The dates of a patient's returns to hospital and admissions still to come that may not stay if the edited plan is
 * carried over: it has no return on that day, or the return was put off for this patient.
 */
export function uncertainDays(
  nodes: readonly PlanPatientNode[],
  { planNodes }: Pick<PlanDraft, 'planNodes'>,
) {
  const kept = planNodes
    .filter(({ planNodeTaskList }) => planNodeTaskList?.some(({ taskType }) => taskType === 'BackHospital'))
    .map(nodeDays)
  return nodes.flatMap((node) => {
    const returns = (node.managementPlanPatientTasks ?? []).filter(
      (task) => task.execType === 'BackHospital' && (isPutOff(task, node) || !kept.includes(nodeDays(node))),
    )
    const coming = returns.filter((task) => isStillToSend(task))
    return [...coming.map(({ planExecTime }) => dayOf(planExecTime)), ...admissionDays(returns)]
  })
}

/**
 * The question whether patients who already have the team's plan get its change, too. It names those whose dates may not
 * stay. What can't be read holds up no save.
 */
export async function carryOverQuestion(
  managementPlanId: string,
  teamId: string,
  edited: PlanDraft,
  stored: PlanDraft,
) {
  const options = { showLoading: true, showError: false }
  const reading = plansIssuedFrom({ managementPlanId, teamId }, options)
  const runs = (await reading.catch(ignoreNetworkError)) ?? []
  const count = new Set(runs.map(({ patientId }) => patientId)).size
  const baselines =
    edited.isSynSystime && !stored.isSynSystime ? '患者的基线时间都将更新为最新的系统时间。' : ''
  const question = `是否将此修改同步至已关联此模板的${count ? `${count}名` : ''}患者？若同步，患者的自定义管理计划，将被覆盖。日期已过的任务不会发送，已发送的不会重发。${baselines}`
  const days = await namedDays(runs.filter(hasDaysToCome), (nodes) => uncertainDays(nodes, edited))
  return days ? `${question}\n以下回院或入院可能改期或取消：\n${days}` : question
}
