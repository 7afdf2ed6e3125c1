import { numberFault } from '@/common/numbers'
import type { Team, TeamType } from '@/common/team'
import type { TeamModel } from '../api'
import { takesInquiries } from '../useTeamForm'

/** The highest price of a personal clinic, in yuan. */
export const MAX_PRICE = 800
export const PRICE_FIELD = { label: '问诊价格' }
const OVER_LIMIT = `个人接诊金额最多可设置${MAX_PRICE}元`

/** The form of a team's settings: the fields that "保存" sends. */
export interface SettingsForm {
  id: string
  teamType?: TeamType
  teamName: string
  specialty: string
  intro: string
  receiptInquiry: boolean
  receiptInquiryAmountYuan?: number | string
}

export const blankForm = (teamName = ''): SettingsForm => ({
  id: '',
  teamName,
  specialty: '',
  intro: '',
  receiptInquiry: false,
  receiptInquiryAmountYuan: '',
})

export const settingsFormOf = (team: Team): SettingsForm => ({
  id: team.id,
  teamType: team.teamType,
  teamName: team.teamName,
  specialty: team.specialty ?? '',
  intro: team.intro ?? '',
  receiptInquiry: !!team.receiptInquiry,
  receiptInquiryAmountYuan: team.teamType === 'Personal' ? team.receiptInquiryAmountYuan : undefined,
})

export function priceFault({ teamType, receiptInquiryAmountYuan: price = '' }: SettingsForm) {
  if (teamType !== 'Personal') return undefined
  if (price === '') return '请输入问诊价格'
  return numberFault(PRICE_FIELD, price) ?? (Number(price) > MAX_PRICE ? OVER_LIMIT : undefined)
}

export const teamModelOf = (form: SettingsForm): TeamModel => ({
  ...form,
  receiptInquiry: form.receiptInquiry && takesInquiries(form.teamType),
})
