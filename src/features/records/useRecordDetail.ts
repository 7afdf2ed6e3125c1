import { request } from '@/common/httpClient'
import { useLoader } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'

/** The record of a detail page. */
export function useRecordDetail(id = '') {
  return useLoader(async () => {
    const reply = id ? await request('/patient/medical-record/get', { id }, { showError: false }) : undefined
    if (reply?.success && reply.data) return reply.data
    return void msg('没有数据')
  })
}
