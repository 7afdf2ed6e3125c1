import { watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { storage } from '@/common/storage'
import { useLooseLoader, type LooseLoader } from '@/composables/useLooseLoader'
import { usePatientDetailStore } from '@/store/patientDetail'
import type { PatientDetail } from './api'
import type { PatientView } from './view'

/** The page's patient with their row in its team. The screens that the page opens find it in the store. */
export function usePatient({ patientId, teamId, query }: PatientView) {
  const { toUserId, toTeamId } = query
  const store = usePatientDetailStore()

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

  async function loadRow() {
    const known = patient.data?.list
    // The stored id is that of the chat opened last, which may be another patient's.
    const guess = query.id ? undefined : (known?.id ?? storage.get('currentTeamId'))
    let reply = await askRow(query.id || guess)
    if (guess && reply?.success && !reply.list?.length) reply = await askRow()
    return reply?.success ? reply.list?.[0] : known
  }

  const patient: LooseLoader<PatientDetail> = useLooseLoader(async () => {
    if (!patientId) return undefined
    const receiver = toUserId ? { toUserId } : { toTeamId }
    const reply = await request('/patient/get', { id: patientId, teamId, ...receiver })
    if (!reply.success || !reply.data) return undefined
    const list = await loadRow()
    const { status, patientGroupNames, patientGroupIds, patientTagNames, remark, teamName, createTime } =
      list ?? {}
    return {
      ...reply.data,
      status,
      patientGroupNames,
      patientGroupIds,
      patientTagNames,
      remark,
      teamName,
      createTime,
      list,
    }
  })

  watch(
    () => patient.data,
    (detail) => {
      store.setDetail(detail)
      if (query.source === 'teamReferral') storage.set('teamPatients', JSON.stringify([{ patient: detail }]))
    },
  )
  return patient
}
