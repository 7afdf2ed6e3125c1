import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { linkTo } from '@/urls/links'
import type { PatientInTeam, PlanRecommendation } from '../api'

/** The plans that the server recommends for a patient. They load only when `reload` is called. */
export const useRecommendations = (subject: () => PatientInTeam) =>
  useLoader(
    async () => {
      if (!subject().patientId) return undefined
      const reply = await request('/managementPlanRecommend/getManagementPlanByPatientId', subject())
      return reply.success ? (reply.data ?? []) : undefined
    },
    { immediate: false },
  )

/** The address of the editor that saves the template as a plan of the team, and then issues it to the patient. */
export const templateAddress = ({ managementPlanId }: PlanRecommendation, subject: PatientInTeam) =>
  linkTo('pages/management-plan/edit', { templateId: managementPlanId, source: 'recommend', ...subject })
