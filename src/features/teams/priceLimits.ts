import { parseJson } from '@/common/json'
import { request } from '@/common/server/httpClient'
import type { InquiryAmountSetting } from './api'

/** Loads the limits for the prices that doctors set: empty if the server has none, undefined if the request failed. */
export async function loadPriceLimits() {
  const query = { dataCode: 'inquiryAmountSetting' }
  const reply = await request('/meta-data/list', { page: 1, size: 1, query }, { showError: false })
  return reply.success ? (parseJson<InquiryAmountSetting>(reply.list[0]?.dataValues) ?? {}) : undefined
}

export interface NumberRange {
  min: number
  max: number
}

export type PriceLimits = ReturnType<typeof priceLimitsOf>

/** The price limits in yuan, with a default for each that is missing or zero. */
export const priceLimitsOf = (setting: InquiryAmountSetting = {}) => ({
  personal: { min: setting.serviceAmount || 10, max: setting.limitAmount || 1000 },
  mdtMax: setting.mdtLimitAmount || 2000,
  followup: { min: setting.followServiceAmount || 20, max: setting.followLimitAmount || 3000 },
  followupFee: setting.followPlatformServiceFee || 10,
})

/** The range for the hours within which a doctor promises to reply, in a care group and in the doctor's own package. */
export const REPLY_HOURS: NumberRange = { min: 1, max: 10 }

/** Whether a typed number is above the range ('max') or below it ('min'). Undefined if it fits or nothing was typed. */
export function missedEnd(digits: string, range: NumberRange) {
  if (!digits) return undefined
  if (Number(digits) > range.max) return 'max'
  return Number(digits) < range.min ? 'min' : undefined
}

export const platformFeeText = (fee: number) =>
  `（每单将收取${fee}元平台服务费+扣除0.6%微信支付平台第三方手续费）`
