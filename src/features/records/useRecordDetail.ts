import { request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader, type Loader } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'
import type { PatientMedicalRecord } from './api'

/** Loads the medical record that a detail page shows. */
export function useRecordDetail(id = '') {
  const record: Loader<PatientMedicalRecord> = useLoader(async () => {
    if (!id) return void msg('没有数据')
    const reply = await request('/patient/medical-record/get', { id }, { showError: false })
    if (reply.success && reply.data) return reply.data
    if (!record.data) msg('没有数据')
    return undefined
  })
  useAutoRefresh(record.reload)
  return record
}
