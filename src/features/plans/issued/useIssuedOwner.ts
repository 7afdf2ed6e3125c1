import { useReply } from '@/composables/useLoader'
import { useOwner } from '@/features/patients/owner'

/** The content of an issued plan does not say whose it is or how it stands. Its own record does, which this gives. */
export function useIssuedOwner(id: string) {
  const plan = useReply('/management-plan/patient/get', () => id && { id }, { showError: false })
  useOwner(() => plan.data && plan.data.patient)
  return plan
}
