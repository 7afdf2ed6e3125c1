import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { useLoader, type Loader } from '@/composables/useLoader'
import type { PatientDetail } from './api'
import type { PatientView } from './view'

/** Loads the patient whose page is open, together with the patient's membership in the page's team. */
export function usePatient({ patientId, teamId, query }: PatientView) {
  const { toUserId, toTeamId } = query

  /** Loads the patient's membership in the team, if there is one. If the request fails, the one loaded before stays. */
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
    const loadingRow = loadRow()
    // A link may not name a team. Without one, the patient would come without tags and last contact.
    const team = teamId || (await loadingRow)?.list?.teamId || ''
    const [reply, row] = await Promise.all([
      request('/patient/get', { id: patientId, teamId: team, ...receiver }),
      loadingRow,
    ])
    if (!reply.success || !reply.data) return undefined
    return row && { ...reply.data, ...row, status: row.list?.status }
  })
  return patient
}
