import { useReply } from '@/composables/useLoader'
import { useOwner } from '@/features/patients/owner'

/**
 * Loads the record of an issued plan, with its patient and state, which the plan's content lacks. The page then shows
 * whose plan it is.
 */
export function useIssuedPlanRecord(id: string) {
  const plan = useReply('/management-plan/patient/get', () => id && { id }, { showError: false })
  useOwner(() => plan.data && plan.data.patient)
  return plan
}
