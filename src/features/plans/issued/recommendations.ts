import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { linkTo } from '@/urls/links'
import type { PatientInTeam, PlanRecommendation } from '../api'

/** The plans that the server recommends for a patient. Nothing is asked before the first `reload`. */
export const useRecommendations = (subject: () => PatientInTeam) =>
  useLoader(
    async () => {
      if (!subject().patientId) return undefined
      const reply = await request('/managementPlanRecommend/getManagementPlanByPatientId', subject())
      return reply.success ? (reply.data ?? []) : undefined
    },
    { immediate: false },
  )

/** The editor, which makes the template a plan of the team and then issues it to the patient. */
export const templateAddress = ({ managementPlanId }: PlanRecommendation, subject: PatientInTeam) =>
  linkTo('pages/management-plan/edit', { templateId: managementPlanId, source: 'recommend', ...subject })
