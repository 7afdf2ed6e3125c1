import { dayOf, formatDate } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'
import { isUnchanged } from '@/composables/unchanged'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'

/** An issued plan as the server has it by now, or false if it can't be read. */
export async function readIssuedPlan({ id }: Pick<ManagementPlanPatient, 'id'>, options?: RequestOptions) {
  const reply = await request('/management-plan/patient/get', { id }, options)
  return reply.success && reply.data
}

/**
 * Whether a patient's plan still runs on the server. If a colleague has ended it, it can't be paused or resumed, and
 * none of its tasks may be sent.
 */
export const hasNotEnded = (shown: ManagementPlanPatient) =>
  isUnchanged(shown, readIssuedPlan(shown), ({ isStop }) => !!isStop, '该管理计划已有变化')

/** The nodes of an issued plan, as they are due. */
export const requestNodes = (planPatientId: string, options?: RequestOptions) =>
  request(
    '/management-plan/patient/node/list',
    { page: 1, size: 100, query: { planPatientId }, sort: { planExecTime: 'ASC' } },
    options,
  )

/** The nodes of each issued plan, by the plan's id. */
export type OwnNodes = ReadonlyMap<string, PlanPatientNode[]>

/**
 * Reads the nodes of each patient's issued plan, since it may differ from the team's plan. Plans that can't be read are
 * missing in the map.
 */
export async function readOwnNodes(runs: readonly Pick<ManagementPlanPatient, 'id'>[]): Promise<OwnNodes> {
  const own = new Map<string, PlanPatientNode[]>()
  const options = { showLoading: true, showError: false }
  const read = runs.map(async ({ id }) => {
    const reply = await requestNodes(id, options).catch(ignoreNetworkError)
    const nodes = reply && rowsOf(reply)
    if (nodes) own.set(id, nodes)
  })
  await Promise.all(read)
  return own
}

/**
 * The baseline that a patient's records give for an issued plan. Undefined if they give none, and empty if the server
 * does not tell its date.
 */
export async function recordedBaseline({ id, patientId, managementPlan }: ManagementPlanPatient) {
  const body = { id, patientId, basicTimeType: managementPlan?.basicTimeType }
  const reply = await request('/management-plan/patient/get-systime', body, { showLoading: true }).catch(
    ignoreNetworkError,
  )
  if (!reply?.success || !reply.data) return undefined
  return typeof reply.data === 'string' ? formatDate(dayOf(reply.data)) : ''
}
