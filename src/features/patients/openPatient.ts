import { watch } from 'vue'
import { currentPages } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { usePatientDetailStore } from '@/store/patientDetail'
import type { TeamPatientStatus } from './api'
import { hasLeft } from './status'

declare module '@/store/patientDetail' {
  interface OpenPatient {
    status?: TeamPatientStatus
    isDeath?: boolean
  }
}

/**
 * For what a patient's page shares with the pages above it. `share` runs again when another patient's page, opened
 * above those, has closed.
 */
export function onLastPatientPage(share: () => unknown) {
  const page = usePage()
  const isLast = () => currentPages().findLast(({ route }) => route === page.route) === page
  // The closed page takes back what it has shared.
  watch(isLast, (last) => last && share(), { flush: 'post' })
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
