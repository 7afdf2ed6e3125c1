import { roleOf } from '@/common/user'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'

/** Whether the user may prescribe. Only a doctor who is filed may. */
export function canPrescribe() {
  const { userInfo } = useStore()
  return roleOf(userInfo) === 'Doctor' && userInfo?.physician?.recordStatus === 'Complete'
}

/** Call this before any page for writing a prescription opens. It tells doctors who may not prescribe why. */
export function checkMayPrescribe() {
  if (!canPrescribe()) msg('您还未备案不能开处方')
  return canPrescribe()
}
