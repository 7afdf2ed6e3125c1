import { watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { storage } from '@/common/storage'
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

  const askRow = (id?: string) =>
    request('/team/patient/list', {
      page: 1,
      size: 1,
      query: {
        teamId,
        patientId,
        supportDeleted: true,
        toUserId,
        toTeamId,
        teamPatientIds: id ? [id] : undefined,
      },
      sort: { auditTime: 'DESC', createTime: 'DESC' },
    }).catch(ignoreNetworkError)

  /** The team's row of the patient, if there is one; undefined when that could not be found out. */
  async function loadRow() {
    const known = patient.data ? patient.data.list : undefined
    // The stored id is that of the chat opened last, which may be another patient's.
    const guess = query.id ? undefined : (known?.id ?? storage.get('currentTeamId'))
    let reply = await askRow(query.id || guess)
    if (guess && reply?.success && !reply.list?.length) reply = await askRow()
    return reply?.success ? { list: reply.list?.[0] } : known && { list: known }
  }

  const patient: Loader<PatientDetail> = useLoader(async () => {
    if (!patientId) return undefined
    const receiver = toUserId ? { toUserId } : { toTeamId }
    const reply = await request('/patient/get', { id: patientId, teamId, ...receiver })
    if (!reply.success || !reply.data) return undefined
    const row = await loadRow()
    return row && { ...reply.data, ...row, status: row.list?.status }
  })

  watch(
    () => patient.data,
    (detail) => {
      // Another patient's page may have opened above this one. This one loads anew when it returns.
      if (!detail || page.place !== 'top') return
      store.setDetail(detail)
      if (query.source === 'teamReferral') storage.set('teamPatients', JSON.stringify([{ patient: detail }]))
    },
  )
  return patient
}
