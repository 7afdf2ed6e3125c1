import { watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { useLoader, type Loader } from '@/composables/useLoader'
import { usePage } from '@/runtime/page'
import { usePatientDetailStore } from '@/store/patientDetail'
import type { PatientDetail } from './api'
import type { PatientView } from './view'

/** The page's patient with their row in its team. The screens that the page opens find it in the store. */
export function usePatient({ patientId, teamId, query }: PatientView) {
  const { toUserId, toTeamId } = query
  const store = usePatientDetailStore()
  const page = usePage()

  /** The team's row of the patient, if there is one; undefined when that could not be found out. */
  async function loadRow() {
    const reply = await request('/team/patient/list', {
      page: 1,
      size: 1,
      query: {
        teamId,
        patientId,
        supportDeleted: true,
        toUserId,
        toTeamId,
        teamPatientIds: query.id ? [query.id] : undefined,
      },
      sort: { auditTime: 'DESC', createTime: 'DESC' },
    }).catch(ignoreNetworkError)
    const known = patient.data ? patient.data.list : undefined
    return reply?.success ? { list: reply.list?.[0] } : known && { list: known }
  }

  const patient: Loader<PatientDetail> = useLoader(async () => {
    if (!patientId) return undefined
    const receiver = toUserId ? { toUserId } : { toTeamId }
    const [reply, row] = await Promise.all([
      request('/patient/get', { id: patientId, teamId, ...receiver }),
      loadRow(),
    ])
    if (!reply.success || !reply.data) return undefined
    return row && { ...reply.data, ...row, status: row.list?.status }
  })

  watch(
    () => patient.data,
    (detail) => {
      // Another patient's page may have opened above this one. This one loads anew when it returns.
      if (detail && page.place === 'top') store.setDetail(detail)
    },
  )
  return patient
}
