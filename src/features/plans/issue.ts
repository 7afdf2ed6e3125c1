import { globalEvents } from '@/common/events'
import { request, type RequestOptions } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import type { BindManagementPlanModel } from './api'

type Issue = Pick<BindManagementPlanModel, 'managementPlanId' | 'teamId'>

/** Whose run of the plan goes on, also if it is paused, has not begun or has no baseline; undefined after a failure. */
export async function followersOf({ managementPlanId: planId, teamId }: Issue, options?: RequestOptions) {
  const body = { page: 1, size: 9999, query: { planId, teamId } }
  const runs = rowsOf(await request('/management-plan/patient/list', body, options))
  return runs?.filter(({ status }) => status !== 'Stopped' && status !== 'Finished')
}

/** Issues a plan to patients. After a lost reply it shows in the plan's patients whether they have it. */
export async function issuePlan(model: BindManagementPlanModel) {
  const reply = await request(
    '/management-plan/patient/bind',
    { bindManagementPlanModel: model },
    {
      showLoading: true,
      async hasArrived() {
        const followers = await followersOf(model, { showError: false })
        return (
          followers && model.patientIds.every((id) => followers.some(({ patientId }) => patientId === id))
        )
      },
    },
  )
  if (reply.success) globalEvents.emit('planIssued', model.patientIds)
  return reply
}
