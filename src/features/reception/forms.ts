import { parseJson } from '@/common/json'
import { numberFault, type NumberField } from '@/common/numbers'
import type { Team } from '@/common/team'
import { missedEnd, REPLY_HOURS, type NumberRange } from '@/features/teams/priceLimits'
import type { Fault } from '@/runtime/fault'
import type { FollowupSetting, MdtRow, MdtSetting, ClinicModel } from './api'
import { CUSTOM_PERIOD, readHours } from './hours'

/** The fault of a value outside its range. The value's card blinks; any other fault shows in a toast. */
export const OUT_OF_RANGE = 'outOfRange'

export const AMOUNT_FIELDS = {
  price: { label: '问诊价格' },
  mdt: { label: '接诊金额' },
  followup: { label: '价格设置' },
  replyTime: { label: '回复时效' },
}

/** The id of a field in the form. `at` tells apart several fields with the same label. */
export const formFieldId = ({ label }: NumberField, at = 0) => `${label}${at}`

function misread(field: NumberField, value: string, at?: number): Fault | undefined {
  const text = numberFault(field, value)
  return text ? { text, field: formFieldId(field, at) } : undefined
}

/**
 * The texts of a clinic. Its `intro` is the doctor's expertise and its `specialty` the biography; in the doctor's own
 * record, the two are swapped.
 */
function textsOf({ isManualUpdateTeamInfo, intro, specialty, physician = {} }: Team) {
  // An older version copied the doctor's texts without swapping the two fields. Such a copy is not used.
  const isCopy = intro === physician.intro && specialty === physician.specialty
  if (isManualUpdateTeamInfo && !isCopy) return { intro, specialty }
  return { intro: physician.specialty, specialty: physician.intro }
}

export function roomFormOf(team?: Team): ClinicModel {
  const texts = team && textsOf(team)
  const { receptionPeriodTime, ...days } = readHours(team)
  // The texts for patients follow from the days and the time, and each save writes them anew.
  const { showWeek: _days, showAllTime: _daysAndTime, ...time } = receptionPeriodTime
  return {
    id: team?.id ?? '',
    teamName: team?.teamName ?? '',
    teamType: team?.teamType ?? 'Personal',
    intro: texts?.intro ?? '',
    specialty: texts?.specialty ?? '',
    receiptInquiry: !!team?.receiptInquiry,
    receiptInquiryAmountYuan: String(team?.receiptInquiryAmountYuan ?? ''),
    ...days,
    receptionPeriodTime: time,
  }
}

/**
 * The text of a field if it was newly typed, otherwise empty. Only such a text is compared with the price limits, since
 * a stored one may be older than they are.
 */
export const typedAnew = (text: string, stored: string) => (text === stored ? '' : text)

export function roomFault(room: ClinicModel, range: NumberRange, stored: ClinicModel) {
  if (!room.teamName.trim()) return '请输入诊室名称'
  if (!room.receiptInquiryAmountYuan)
    return { text: '请输入问诊价格', field: formFieldId(AMOUNT_FIELDS.price) }
  const price = typedAnew(room.receiptInquiryAmountYuan, stored.receiptInquiryAmountYuan)
  const fault = misread(AMOUNT_FIELDS.price, price)
  if (fault) return fault
  if (missedEnd(price, range)) return OUT_OF_RANGE
  if (room.receptionPeriodType === CUSTOM_PERIOD && !room.receptionPeriodDate?.length)
    return '请选择自定义日期'
}

const yuanOf = ({ receptionAmount }: MdtSetting) =>
  receptionAmount ? String(Math.round(receptionAmount / 100)) : ''

export const mdtRowOf = (setting: MdtSetting): MdtRow => ({
  ...setting,
  receptionAmountYuan: yuanOf(setting),
})

export const isAmountChanged = (row: MdtRow) => row.receptionAmountYuan !== yuanOf(row)

/** The price in an MDT clinic, in fen. If the doctor has not changed it, it is the exact stored one. */
export const fenOf = (row: MdtRow) =>
  isAmountChanged(row) ? 100 * Number(row.receptionAmountYuan) : row.receptionAmount

export const exceedsLimit = (row: MdtRow, max: number) =>
  isAmountChanged(row) && Number(row.receptionAmountYuan) > max

export function mdtFault(rows: MdtRow[], max: number) {
  for (const [at, row] of rows.entries()) {
    const fault = misread(AMOUNT_FIELDS.mdt, row.receptionAmountYuan, at)
    if (fault) return fault
  }
  const gap = rows.findIndex((row) => !fenOf(row))
  if (gap >= 0) return { text: '请设置团队金额', field: formFieldId(AMOUNT_FIELDS.mdt, gap) }
  if (rows.some((row) => exceedsLimit(row, max))) return OUT_OF_RANGE
}

export const NO_REMINDER = 'None'

export type FollowupForm = ReturnType<typeof followupFormOf>

export function followupFormOf(setting?: FollowupSetting) {
  const reminders = parseJson<string[]>(setting?.remindType)
  // The reminders of a follow-up package that names none. In a stored one the doctor has chosen "不提醒"; in a new one
  // nothing is chosen yet.
  const withoutChannels: string[] = setting ? [NO_REMINDER] : []
  return {
    amount: String(setting?.amount ?? ''),
    isEnable: !!setting?.isEnable,
    replyTime: String(setting?.replyTime ?? ''),
    remindType: Array.isArray(reminders) && reminders.length ? reminders : withoutChannels,
    remindTypeDesc: setting?.remindTypeDesc,
    remindSkipHolidays: !!setting?.remindSkipHolidays,
    showReplyTimeTips: !!setting?.showReplyTimeTips,
    enableRenewal: setting?.enableRenewal ?? null,
    enableRenewalAutoConfirm: setting?.enableRenewalAutoConfirm ?? null,
    ...readHours(setting),
  }
}

export function followupFault(form: FollowupForm, range: NumberRange, stored: FollowupForm) {
  if (!form.amount) return { text: '请输入金额', field: formFieldId(AMOUNT_FIELDS.followup) }
  if (form.enableRenewal && form.enableRenewalAutoConfirm === null) return '请选择续费订单确认方式'
  if (!form.replyTime) return { text: '请输入回复时效', field: formFieldId(AMOUNT_FIELDS.replyTime) }
  if (!form.remindType.length) return '请选择提醒方式'
  const amount = typedAnew(form.amount, stored.amount)
  const replyTime = typedAnew(form.replyTime, stored.replyTime)
  const fault = misread(AMOUNT_FIELDS.followup, amount) ?? misread(AMOUNT_FIELDS.replyTime, replyTime)
  if (fault) return fault
  if (missedEnd(amount, range) || missedEnd(replyTime, REPLY_HOURS)) return OUT_OF_RANGE
}

/** The package as it is sent. A period other than "自定义" has null in place of the weekdays. */
export const followupBody = ({ remindTypeDesc: _shown, ...form }: FollowupForm) => ({
  ...form,
  amount: Number(form.amount),
  replyTime: Number(form.replyTime),
  remindType: JSON.stringify(form.remindType.includes(NO_REMINDER) ? [] : form.remindType),
  receptionPeriodDate: form.receptionPeriodType ? null : form.receptionPeriodDate,
})
