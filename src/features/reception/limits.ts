import type { InquiryAmountSetting } from '@/features/teams/api'

/** In yuan. */
export interface Range {
  min: number
  max: number
}

export type Limits = ReturnType<typeof limitsOf>

/** A missing or zero value takes its default. */
export const limitsOf = (setting: InquiryAmountSetting = {}) => ({
  personal: { min: setting.serviceAmount || 10, max: setting.limitAmount || 1000 },
  mdtMax: setting.mdtLimitAmount || 2000,
  followup: { min: setting.followServiceAmount || 20, max: setting.followLimitAmount || 3000 },
  followupFee: setting.followPlatformServiceFee || 10,
})

/** Which end of the range a typed amount misses. Nothing typed misses neither. */
export function missedEnd(digits: string, range: Range) {
  if (!digits) return undefined
  if (Number(digits) > range.max) return 'max'
  return Number(digits) < range.min ? 'min' : undefined
}

export const feeNote = (fee: number) => `（每单将收取${fee}元平台服务费+扣除0.6%微信支付平台第三方手续费）`
