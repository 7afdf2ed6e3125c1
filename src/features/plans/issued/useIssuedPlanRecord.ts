import { useReply } from '@/composables/useLoader'
import { usePatientInBar } from '@/features/patients/pagePatient'

/**
 * Loads the record of an issued plan, with its patient and state, which the plan's content lacks. The page then shows
 * whose plan it is.
 */
export function useIssuedPlanRecord(id: string) {
  const plan = useReply('/management-plan/patient/get', () => id && { id }, { showError: false })
  usePatientInBar(() => plan.data && plan.data.patient)
  return plan
}
