import type { Call } from '../server/endpoints'
import { request } from '../server/httpClient'

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/paas/notice/template/app/template_id/get': Call<
      { noticeTemplateTypeList: string[] },
      { data?: string[] }
    >
  }
}

/** The ids of the WeChat message templates for the given kinds of notice; undefined after a failed reply. */
export async function wxMessageTemplateId(noticeTemplateTypeList: string[]) {
  const reply = await request('/paas/notice/template/app/template_id/get', { noticeTemplateTypeList })
  return reply.success ? reply.data : undefined
}
