import { request } from '@/common/httpClient'
import { useLoader } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'
import type { PatientMedicalRecord } from './api'

/** The record of a detail page. One that the server refuses leaves the page with empty sections. */
export function useRecordDetail(id = '') {
  return useLoader(async (): Promise<PatientMedicalRecord> => {
    const reply = id ? await request('/patient/medical-record/get', { id }, { showError: false }) : undefined
    if (reply?.success && reply.data) return reply.data
    msg('没有数据')
    return { id }
  })
}
