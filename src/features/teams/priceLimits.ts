import { request } from '@/common/httpClient'
import { parseJson } from '@/common/json'
import type { InquiryAmountSetting } from './api'

/** The price limits, empty where the server sets none; undefined when they cannot be had. */
export async function loadPriceLimits() {
  const query = { dataCode: 'inquiryAmountSetting' }
  const reply = await request('/meta-data/list', { page: 1, size: 1, query }, { showError: false })
  return reply.success ? (parseJson<InquiryAmountSetting>(reply.list[0]?.dataValues) ?? {}) : undefined
}
