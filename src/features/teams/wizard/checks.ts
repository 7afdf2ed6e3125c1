import { isWhole, NOT_WHOLE } from '@/common/numbers'
import type { Fault } from '@/runtime/fault'
import type { FullTeam, InquiryAmountSetting } from '../api'

// Each check gives the first thing that is wrong.

export interface Situation {
  step: number
  mayManage: boolean
  limits: InquiryAmountSetting
}

/** Only a price has to be compared with the platform's limits. */
export const hasPrice = ({ chargeType }: FullTeam, step: number) => step !== 2 && chargeType !== 'Free'

export const mdtMaximum = (limits: InquiryAmountSetting) => limits.mdtLimitAmount || 2000

function priceFault(price: number, limits: InquiryAmountSetting): Fault | undefined {
  if (!price) return { field: 'followupServicePrice', text: '请输入收费价格' }
  const min = limits.followServiceAmount || 20
  const max = limits.followLimitAmount || 3000
  if (price < min || price > max)
    return { field: 'followupServicePrice', text: `服务包价格设置区间${min}-${max}元/月` }
}

/** What is missing in a free trial that is switched on. */
export function trialFault({ isLimitFree, limitFreeSettingObj: trial }: FullTeam): Fault | undefined {
  if (!isLimitFree) return undefined
  if (!trial?.limitFreeType) return { field: 'limitFreeType', text: '请选择限免类型' }
  const amount = trial.limitFreeType === 'Time' ? trial.limitFreeDays : trial.limitFreeCount
  if (!amount) return { field: 'limitFreeAmount', text: '请选择限免天数或限免条数' }
}

function feeFault(team: FullTeam, { limits }: Situation): Fault | undefined {
  if (!team.chargeType) return { field: 'chargeType', text: '请选择收费类型' }
  if (team.chargeType === 'Free') return undefined
  return priceFault(Number(team.followupServicePrice), limits) ?? trialFault(team)
}

function nameFault({ teamName }: FullTeam, { mayManage }: Situation): Fault | undefined {
  if (!teamName?.trim() && mayManage) return { field: 'teamName', text: '请输入团队名称' }
}

function promiseFault(team: FullTeam, { mayManage }: Situation): Fault | undefined {
  if (!mayManage || team.chargeType !== 'Charge') return undefined
  if (!Number(team.replyTime)) return { field: 'replyTime', text: '请输入最长回复时间' }
  if (team.remindTypeObj?.length === 0) return { field: 'remindType', text: '请选择提醒方式' }
}

function assistantFault({ assistantDoctor }: FullTeam): Fault | undefined {
  if (!assistantDoctor?.assistantDoctorType || !assistantDoctor.assistantTitleType)
    return { field: 'assistant', text: '请选择医助' }
}

/** An amount that came from the server and was not typed again is not compared. */
function amountFault({ receptionAmountYuan = 0 }: FullTeam, { limits }: Situation): Fault | undefined {
  const max = mdtMaximum(limits)
  if (!isWhole(receptionAmountYuan)) return { field: 'receptionAmount', text: NOT_WHOLE }
  if (receptionAmountYuan > max) return { field: 'receptionAmount', text: `接诊金额不能超过${max}元` }
}

type Check = (team: FullTeam, situation: Situation) => Fault | undefined

const byStep =
  (...steps: Check[][]): Check =>
  (team, situation) =>
    steps[situation.step - 1]?.map((check) => check(team, situation)).find((fault) => fault)

export const careGroupFault = byStep(
  [feeFault],
  [nameFault, promiseFault],
  [feeFault, nameFault, promiseFault, assistantFault],
)

export const clinicFault = byStep([nameFault], [], [nameFault, amountFault])
