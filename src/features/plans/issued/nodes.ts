import { dayOf, formatDate } from '@/common/dates'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'
import { isUnchanged } from '@/composables/unchanged'
import type { ManagementPlanPatient } from '../api'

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
