import { numberFault, type NumberField } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { FullTeam, InquiryAmountSetting } from '../api'
import { priceLimitsOf, missedEnd, REPLY_HOURS } from '../priceLimits'

/** The number fields of the wizard's steps. */
export const NUMBER_FIELDS = {
  followupServicePrice: { label: '收费价格' },
  replyTime: { label: '回复时效' },
  receptionAmount: { label: '我的接诊金额' },
} satisfies Partial<Record<keyof FullTeam, NumberField>>

// Each check returns the first fault in a step of the wizard. It compares only a typed number, which is a text, with
// the price limits: a number from the server may be older than they are.

/** The fault of a typed text that is no valid number for the field. */
function invalidNumber(field: keyof typeof NUMBER_FIELDS, value?: number | string): Fault | undefined {
  const text = typeof value === 'string' ? numberFault(NUMBER_FIELDS[field], value) : undefined
  return text ? { field, text } : undefined
}

/** What the checks have to know besides the team. */
export interface CheckContext {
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

export const maxMdtPrice = (limits: InquiryAmountSetting) => priceLimitsOf(limits).mdtMax

function priceFault({ followupServicePrice }: FullTeam, limits: InquiryAmountSetting): Fault | undefined {
  const fault = invalidNumber('followupServicePrice', followupServicePrice)
  if (fault) return fault
  if (!Number(followupServicePrice)) return { field: 'followupServicePrice', text: '请输入收费价格' }
  const range = priceLimitsOf(limits).followup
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

function feeFault(team: FullTeam, { limits }: CheckContext): Fault | undefined {
  if (!team.chargeType) return { field: 'chargeType', text: '请选择收费类型' }
  if (team.chargeType === 'Free') return undefined
  return priceFault(team, limits) ?? trialFault(team)
}

function nameFault({ teamName }: FullTeam, { mayManage }: CheckContext): Fault | undefined {
  if (!teamName?.trim() && mayManage) return { field: 'teamName', text: '请输入团队名称' }
}

function replySettingsFault(team: FullTeam, { mayManage }: CheckContext): Fault | undefined {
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

/**
 * Checks that the team still has one of the chosen supervisors. A team that never had default supervisors needs none.
 */
function supervisorFault(team: FullTeam): Fault | undefined {
  const { isUpdatePrevious, isAllMemberSupervisor, supervisorUserIds = [], teamUserList = [] } = team
  const hasChosen = isUpdatePrevious !== undefined || supervisorUserIds.length > 0
  if (!hasChosen || isAllMemberSupervisor !== false) return undefined
  if (!teamUserList.some(({ userId }) => userId && supervisorUserIds.includes(userId)))
    return { field: 'supervisors', text: '请设置主管医生' }
}

/**
 * Checks the price that the doctor asks in an MDT clinic. `receptionAmountYuan` is present only once a price has been
 * typed.
 */
function amountFault({ receptionAmountYuan }: FullTeam, { limits }: CheckContext): Fault | undefined {
  const max = maxMdtPrice(limits)
  const fault = invalidNumber('receptionAmount', receptionAmountYuan)
  if (fault) return fault
  if (Number(receptionAmountYuan) > max) return { field: 'receptionAmount', text: `接诊金额不能超过${max}元` }
}

type Check = (team: FullTeam, context: CheckContext) => Fault | undefined

const byStep =
  (...steps: Check[][]): Check =>
  (team, context) =>
    steps[context.step - 1]?.map((check) => check(team, context)).find((fault) => fault)

export const careGroupFault = byStep(
  [feeFault],
  [nameFault, replySettingsFault],
  [feeFault, nameFault, replySettingsFault, assistantFault, supervisorFault],
)

export const clinicFault = byStep([nameFault], [], [nameFault, amountFault])
