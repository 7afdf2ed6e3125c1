import dayjs from 'dayjs'
import type { BillFilter, BillItem, BusinessType, Settlement } from '@/features/bills/api'
import { incomeOf, ownOrders, yuan } from './orders/order'
import { ownPackages } from './orders/packages'
import { grouped } from './rows'
import { consultationsIn } from './seed/consultations'
import { daysAgo, timeText } from './seed/dates'
import { inquiriesIn } from './seed/inquiries'
import type { StoredOrder } from './seed/orders'
import { PATIENT, patientsIn } from './seed/patients'
import { REGIONS } from './seed/regions'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'

/** One income of a doctor. It is settled on the first of the next month. */
interface Entry {
  type: BusinessType
  patientId: string
  description: string
  fen: number
  at: number
  /** Whether the order was cancelled. Its entry then adds nothing to the bill. */
  isReturned?: boolean
}

const BUSINESS_TYPES = {
  All: '全部',
  Inquiry: '个人问诊',
  Mdt: 'MDT问诊',
  Followup: '随访服务包',
  Project: '患者全程管理公益计划',
}

const SUBSIDIES: [project: string, patientId: string, fen: number, days: number][] = [
  ['肺癌真实世界研究', PATIENT.lung, 15_000, 4],
  ['肺癌真实世界研究', PATIENT.lung, 15_000, 37],
  ['止吐方案观察', PATIENT.bowel, 8_850, 37],
  ['止吐方案观察', PATIENT.bowel, 8_850, 130],
]

const TAX_RATE = 0.06
/** Bills that are older than this many months have the older version, V1. */
const SPLIT_SINCE_MONTHS = 2

function entriesOf(context: Context, filter?: BillFilter): Entry[] {
  const { world, user } = context
  function entry(type: BusinessType, order: StoredOrder, fen = incomeOf(order)) {
    const { patientId, number, endedAt, cancelledAt } = order
    const at = cancelledAt ?? endedAt
    return at ? [{ type, patientId, fen, at, description: `订单 ${number}`, isReturned: !!cancelledAt }] : []
  }
  const entries: Entry[] = [
    ...ownOrders(inquiriesIn(world), context).flatMap((order) => entry('Inquiry', order)),
    ...ownOrders(consultationsIn(world), context).flatMap((order) =>
      entry('Mdt', order, order.doctors.find(({ userId }) => userId === user.id)?.share ?? 0),
    ),
    ...ownPackages(context).flatMap((order) => entry('Followup', order)),
    ...(user.id === 'doctor' ? SUBSIDIES : []).map(([description, patientId, fen, days]) => ({
      type: 'Project' as const,
      description,
      patientId,
      fen,
      at: daysAgo(days, '17:30'),
    })),
  ]
  return entries
    .filter(({ type }) => !filter?.businessType.length || filter.businessType.includes(type))
    .filter(({ patientId }) => matches(filter?.keyword, requireRow(patientsIn(world), patientId).name))
    .sort((a, b) => b.at - a.at)
}

const settledAt = ({ at }: Entry) => dayjs(at).add(1, 'month').startOf('month').valueOf()
const isSettled = (entry: Entry) => !entry.isReturned && settledAt(entry) <= Date.now()
const periodOf = (moment: number) => timeText(dayjs(moment).startOf('month').valueOf())
const sum = (entries: Entry[]) => entries.reduce((fen, entry) => fen + (entry.isReturned ? 0 : entry.fen), 0)

// Tax is rounded for each entry, so that the parts of a bill add up to the whole.
function settlementOf(entries: Entry[]): Settlement {
  const tax = entries.reduce((fen, entry) => fen + Math.round(entry.fen * TAX_RATE), 0)
  return {
    totalBeforeTaxIncomeAmountYuan: yuan(sum(entries)),
    taxFeeYuan: yuan(tax),
    totalAfterTaxIncomeAmountYuan: yuan(sum(entries) - tax),
  }
}

const settledIn = (billPeriod: string, context: Context) =>
  entriesOf(context).filter((entry) => isSettled(entry) && periodOf(settledAt(entry)) === billPeriod)

const itemOf = (entry: Entry, { world }: Context): BillItem => ({
  patientName: requireRow(patientsIn(world), entry.patientId).name,
  billItemType: 'Income',
  settlementStatus: entry.isReturned ? 'Returned' : isSettled(entry) ? 'Settlemented' : 'None',
  businessTags: entry.type === 'Project' ? '项目补贴' : BUSINESS_TYPES[entry.type],
  incomeAmountYuan: yuan(sum([entry])),
  refundAmountYuan: yuan(entry.isReturned ? entry.fen : 0),
  tradeDesc: entry.description,
  tradeUpdateTime: timeText(entry.at),
})

export const bills = serve(
  {
    '/bill/user/list': (body, context) => {
      const entries = entriesOf(context, body)
      const months =
        body.groupType === 'SettleCompletedTime'
          ? grouped(entries.filter(isSettled), (entry) => periodOf(settledAt(entry)))
          : grouped(entries, ({ at }) => periodOf(at))
      const rows = months.map(([billPeriod, items]) => ({
        billPeriod,
        totalIncomeAmountYuan: yuan(sum(items)),
        totalBeforeTaxIncomeAmountYuan: yuan(sum(items.filter(isSettled))),
        items: items.map((entry) => itemOf(entry, context)),
      }))
      return paged(body, rows)
    },
    '/bill/user/summary': (filter, context) => {
      const entries = entriesOf(context, filter)
      const settled = sum(entries.filter(isSettled))
      return {
        data: {
          totalBeforeTaxIncomeAmountYuan: yuan(sum(entries)),
          totalSettledIncomeAmountYuan: yuan(settled),
          totalUnSettleIncomeAmountYuan: yuan(sum(entries) - settled),
        },
      }
    },
    '/bill/user/get': ({ billPeriod }, context) => {
      const entries = settledIn(billPeriod, context)
      const isOlder = entries.length > 0 && dayjs().diff(billPeriod, 'month') > SPLIT_SINCE_MONTHS
      const parts = grouped(entries, ({ type }) => type)
      return {
        data: {
          ...settlementOf(entries),
          billVersion: isOlder ? 'V1' : 'V2',
          subBillList: parts.map(([subBusinessType, part]) => ({ subBusinessType, ...settlementOf(part) })),
          completedTime: billPeriod,
          companyName: '澜栖示例健康科技有限公司',
        },
      }
    },
    '/bill/user/sub/list': ({ billPeriod, subBusinessType }, context) => {
      const entries = settledIn(billPeriod, context).filter(({ type }) => type === subBusinessType)
      const projects = grouped(entries, ({ description }) => description)
      return { data: projects.map(([projectName, part]) => ({ projectName, ...settlementOf(part) })) }
    },
    '/physician/updateAccountInformation': (account, { user }) => {
      const { bankCardNo, bankName, bankBranch, bankProvince, bankCity } = account
      if (user.userReception?.bankCity) refuse(-409, '账户信息已保存，如需修改请联系客服')
      if (!/^\d{12,19}$/.test(bankCardNo)) refuse(-400, '银行卡号有误')
      user.userReception = { ...user.userReception, bankCardNo, bankName, bankBranch, bankProvince, bankCity }
      return {}
    },
  },
  {
    metaData: () => ({
      PlatformCommonData: {
        businessType: Object.entries(BUSINESS_TYPES).map(([value, label]) => ({ label, value })),
      },
    }),
    routes: (app) => void app.get('/view/regions.json', (http) => http.json(REGIONS)),
  },
)
