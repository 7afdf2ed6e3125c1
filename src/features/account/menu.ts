import { isRecord, parseJson } from '@/common/json'
import { certificationOf, type Physician, type UserInfo, type UserReception } from '@/common/user'
import { NO_TEAM, NURSE_WITHOUT_TEAM, reviewNotice, type GateNotice } from '@/features/home/gate'
import { KIND, orderList, STATUS } from '@/features/home/orderRouting'
import type { OrderCounts } from '@/features/orders/api'
import { urls } from '@/urls/builders'
import { linkTo } from '@/urls/links'

/** Plans, case discussions, teams, orders and the reception settings. */
export type GatedEntry = 'gljh' | 'bltl' | 'wdtd' | 'zxjz' | 'jzsz'

/** What happens in place of an entry: another screen, or a notice. Undefined lets the doctor through. */
export function menuGate(
  id: GatedEntry,
  physician: Physician | undefined,
  hasTeam: boolean,
): string | GateNotice | undefined {
  if (!physician || certificationOf(physician) === 'uncertified') return urls.identified()
  if (id === 'wdtd') return undefined

  const isNurse = physician.role === 'Nurse'
  const cannotReceive = id === 'jzsz' && physician.isAudited && !physician.isRecorded
  if (isNurse && (id === 'zxjz' || cannotReceive)) return NURSE_WITHOUT_TEAM

  const lacksTeam = id === 'gljh' && !hasTeam
  return reviewNotice(physician) ?? (lacksTeam ? (isNurse ? NURSE_WITHOUT_TEAM : NO_TEAM) : undefined)
}

/** The order list on the tabs of the most urgent orders that there are. */
export function mostUrgentOrders(reception: UserReception = {}) {
  const { totalTradeCount = 0, totalCount = 0 } = reception
  const tabs = [
    [reception.initInquiryTradeCount, KIND.personal, STATUS.toServe],
    [reception.toBeServeredTotalCount, KIND.mdt, STATUS.toServe],
    [reception.confirmInquiryTradeCount, KIND.personal, STATUS.inService],
    [reception.inServerTotalCount, KIND.mdt, STATUS.inService],
    [totalTradeCount - totalCount, KIND.personal, STATUS.all],
    [totalCount, KIND.mdt, STATUS.all],
  ]
  const [, kind = KIND.personal, status = STATUS.toServe] = tabs.find(([count]) => count) ?? []
  return orderList(kind, status)
}

const OPEN_ORDERS = [
  'toBeServeredTotalCount',
  'inServerTotalCount',
  'initInquiryTradeCount',
  'confirmInquiryTradeCount',
  'toBeServeredFollowUpTradeCount',
  'inServerFollowUpTradeCount',
] as const

export const openOrderCount = (counts: OrderCounts = {}) =>
  OPEN_ORDERS.reduce((sum, name) => sum + (counts[name] ?? 0), 0)

/** The server switches Orvena on for single accounts. */
export function mayUseOrvena({ role, physician, extData }: Partial<UserInfo> = {}) {
  const extras = typeof extData === 'string' ? parseJson(extData) : extData
  const modules = isRecord(extras) && extras.trial_modules
  return role === 'Doctor' && !!physician?.isAudited && Array.isArray(modules) && modules.includes('orvena')
}

/** The form is offered until the account is complete. The page reads the account from the user record. */
export function bankCardLink({
  bankCardNo,
  bankName,
  bankBranch,
  bankProvince,
  bankCity,
}: UserReception = {}) {
  const isComplete = [bankCardNo, bankName, bankBranch, bankProvince, bankCity].every(Boolean)
  return linkTo('pages/user/bankCard', { showBtn: !isComplete })
}
