import { numberFault, type NumberField } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { FullTeam, InquiryAmountSetting } from '../api'
import { limitsOf, missedEnd, REPLY_HOURS } from '../priceLimits'

/** The number fields of the wizard's steps. */
export const NUMBERS = {
  followupServicePrice: { label: '收费价格' },
  replyTime: { label: '回复时效' },
  receptionAmount: { label: '我的接诊金额' },
} satisfies Partial<Record<keyof FullTeam, NumberField>>

// Each check returns the first fault. Only a typed number, which is a text, is compared with the limits: one from the
// server may be older than they are.

/** The fault of a typed text that is no valid number for the field. */
function invalidNumber(field: keyof typeof NUMBERS, value?: number | string): Fault | undefined {
  const text = typeof value === 'string' ? numberFault(NUMBERS[field], value) : undefined
  return text ? { field, text } : undefined
}

export interface Situation {
  step: number
  mayManage: boolean
  limits: InquiryAmountSetting
}

/**
 * Removes a price or reply time that is no valid number. A free care group hides these fields, so the doctor can't
 * correct them.
 */
export const withoutInvalidNumbers = (team: FullTeam): FullTeam => ({
  ...team,
  followupServicePrice: invalidNumber('followupServicePrice', team.followupServicePrice)
    ? undefined
    : team.followupServicePrice,
  replyTime: invalidNumber('replyTime', team.replyTime) ? undefined : team.replyTime,
})

/** Whether this step has a price, which needs the platform's limits. */
export const hasPrice = ({ chargeType }: FullTeam, step: number) => step !== 2 && chargeType !== 'Free'

export const mdtMaximum = (limits: InquiryAmountSetting) => limitsOf(limits).mdtMax

function priceFault({ followupServicePrice }: FullTeam, limits: InquiryAmountSetting): Fault | undefined {
  const fault = invalidNumber('followupServicePrice', followupServicePrice)
  if (fault) return fault
  if (!Number(followupServicePrice)) return { field: 'followupServicePrice', text: '请输入收费价格' }
  const range = limitsOf(limits).followup
  if (typeof followupServicePrice === 'string' && missedEnd(followupServicePrice, range))
    return { field: 'followupServicePrice', text: `服务包价格设置区间${range.min}-${range.max}元/月` }
}

/** The first setting that is missing in a free trial that is switched on. */
export function trialFault({ isLimitFree, limitFreeSettingObj: trial }: FullTeam): Fault | undefined {
  if (!isLimitFree) return undefined
  if (!trial?.limitFreeType) return { field: 'limitFreeType', text: '请选择限免类型' }
  const amount = trial.limitFreeType === 'Time' ? trial.limitFreeDays : trial.limitFreeCount
  if (!amount) return { field: 'limitFreeAmount', text: '请选择限免天数或限免条数' }
}

function feeFault(team: FullTeam, { limits }: Situation): Fault | undefined {
  if (!team.chargeType) return { field: 'chargeType', text: '请选择收费类型' }
  if (team.chargeType === 'Free') return undefined
  return priceFault(team, limits) ?? trialFault(team)
}

function nameFault({ teamName }: FullTeam, { mayManage }: Situation): Fault | undefined {
  if (!teamName?.trim() && mayManage) return { field: 'teamName', text: '请输入团队名称' }
}

function replySettingsFault(team: FullTeam, { mayManage }: Situation): Fault | undefined {
  const { replyTime } = team
  if (!mayManage || team.chargeType !== 'Charge') return undefined
  const fault = invalidNumber('replyTime', replyTime)
  if (fault) return fault
  if (!Number(replyTime)) return { field: 'replyTime', text: '请输入最长回复时间' }
  if (typeof replyTime === 'string' && missedEnd(replyTime, REPLY_HOURS))
    return { field: 'replyTime', text: '回复时效请设置1～10小时内' }
  if (team.remindTypeObj?.length === 0) return { field: 'remindType', text: '请选择提醒方式' }
}

function assistantFault({ assistantDoctor }: FullTeam): Fault | undefined {
  if (!assistantDoctor?.assistantDoctorType || !assistantDoctor.assistantTitleType)
    return { field: 'assistant', text: '请选择医助' }
}

/** The chosen supervisors may all have left the team since. A team that never had default supervisors needs none. */
function supervisorFault(team: FullTeam): Fault | undefined {
  const { isUpdatePrevious, isAllMemberSupervisor, supervisorUserIds = [], teamUserList = [] } = team
  const hasChosen = isUpdatePrevious !== undefined || supervisorUserIds.length > 0
  if (!hasChosen || isAllMemberSupervisor !== false) return undefined
  if (!teamUserList.some(({ userId }) => userId && supervisorUserIds.includes(userId)))
    return { field: 'supervisors', text: '请设置主管医生' }
}

/** Checks the doctor's own amount. `receptionAmountYuan` is present only once an amount has been typed. */
function amountFault({ receptionAmountYuan }: FullTeam, { limits }: Situation): Fault | undefined {
  const max = mdtMaximum(limits)
  const fault = invalidNumber('receptionAmount', receptionAmountYuan)
  if (fault) return fault
  if (Number(receptionAmountYuan) > max) return { field: 'receptionAmount', text: `接诊金额不能超过${max}元` }
}

type Check = (team: FullTeam, situation: Situation) => Fault | undefined

const byStep =
  (...steps: Check[][]): Check =>
  (team, situation) =>
    steps[situation.step - 1]?.map((check) => check(team, situation)).find((fault) => fault)

export const careGroupFault = byStep(
  [feeFault],
  [nameFault, replySettingsFault],
  [feeFault, nameFault, replySettingsFault, assistantFault, supervisorFault],
)

export const clinicFault = byStep([nameFault], [], [nameFault, amountFault])
