import { request } from '@/common/httpClient'
import type { BindManagementPlanModel } from './api'

const QUIET = { showError: false }

/** Issues a plan to patients. After a lost reply it shows in the plan's patients whether they have it. */
export const issuePlan = (model: BindManagementPlanModel) =>
  request(
    '/management-plan/patient/bind',
    { bindManagementPlanModel: model },
    {
      showLoading: true,
      async hasArrived() {
        const query = { planId: model.managementPlanId, teamId: model.teamId }
        const reply = await request('/management-plan/patient/list', { page: 1, size: 9999, query }, QUIET)
        if (!reply.success) return undefined
        const running = reply.list.filter(({ status }) => status !== 'Stopped' && status !== 'Finished')
        return model.patientIds.every((id) => running.some(({ patientId }) => patientId === id))
      },
    },
  )
