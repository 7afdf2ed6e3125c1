import { currentPages } from '@/runtime/navigation'
import { usePatientDetailStore } from '@/store/patientDetail'
import type { TeamPatientStatus } from './api'
import { hasLeft } from './status'

declare module '@/store/patientDetail' {
  interface OpenPatient {
    status?: TeamPatientStatus
    isDeath?: boolean
  }
}

/** What the patient page found out about a patient; nothing when it last showed somebody else. */
export function statusOnPatientPage(patientId: string | undefined) {
  const { pageParams, patientDetail } = usePatientDetailStore()
  if (!patientId || pageParams.patientId !== patientId) return {}

  // A transfer request opens the patient without a row, and names the state in the page's query.
  const review = currentPages().findLast(({ route }) => route === 'pages/patient/detail')
  return {
    isGone: patientDetail.isDeath || hasLeft(patientDetail),
    awaitsCheckIn: pageParams.from === 'requestList',
    awaitsTransfer: review?.query.reviewStatus === 'Submit',
  }
}
