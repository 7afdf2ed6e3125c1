import { parseJson } from '@/common/json'
import { request } from '@/common/server/httpClient'
import type { InquiryAmountSetting } from './api'

/** The price limits, empty where the server sets none; undefined if they could not be loaded. */
export async function loadPriceLimits() {
  const query = { dataCode: 'inquiryAmountSetting' }
  const reply = await request('/meta-data/list', { page: 1, size: 1, query }, { showError: false })
  return reply.success ? (parseJson<InquiryAmountSetting>(reply.list[0]?.dataValues) ?? {}) : undefined
}

export interface NumberRange {
  min: number
  max: number
}

export type Limits = ReturnType<typeof limitsOf>

/** In yuan. A missing or zero value takes its default. */
export const limitsOf = (setting: InquiryAmountSetting = {}) => ({
  personal: { min: setting.serviceAmount || 10, max: setting.limitAmount || 1000 },
  mdtMax: setting.mdtLimitAmount || 2000,
  followup: { min: setting.followServiceAmount || 20, max: setting.followLimitAmount || 3000 },
  followupFee: setting.followPlatformServiceFee || 10,
})

/** In hours, of a care group and of its doctor's package alike. */
export const REPLY_HOURS: NumberRange = { min: 1, max: 10 }

/** Which end of the range a typed amount misses. Nothing typed misses neither. */
export function missedEnd(digits: string, range: NumberRange) {
  if (!digits) return undefined
  if (Number(digits) > range.max) return 'max'
  return Number(digits) < range.min ? 'min' : undefined
}

export const feeNote = (fee: number) => `（每单将收取${fee}元平台服务费+扣除0.6%微信支付平台第三方手续费）`
