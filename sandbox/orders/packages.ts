import dayjs from 'dayjs'
import type { FollowOrder, FollowStatus } from '@/features/orders/api'
import { patientView, teamPatientView } from '../patients'
import { timeOf, timeText } from '../seed/dates'
import { PACKAGE, packagesIn, type StoredPackage } from '../seed/packages'
import { patientsIn, teamPatientOf } from '../seed/patients'
import { leadOf } from '../seed/teams'
import { control, requireRow, paged, refuse, serve, type Context } from '../serve'
import type { World } from '../world'
import { inMdtTeam } from './consultations'
import { feesOf, ownOrders, secondsUntil } from './order'

const STATUS_TEXTS: Record<FollowStatus, string> = {
  Init: '待服务',
  ToBeServered: '待确认',
  WaitService: '待生效',
  Payed: '已支付',
  InServer: '服务中',
  Completed: '已完成',
  CompletedAndCustomCancelled: '已退款',
  CustomCancelled: '已取消',
  Cancel: '已取消',
}

const INTRO = `<h2>什么是随访服务包？</h2>
<p>患者按月购买，在服务期内可以随时向您的管理小组咨询，并得到持续的院外随访。</p>
<h2>如何开始</h2>
<ol><li>设置服务价格与最长回复时间。</li><li>患者购买后，请在 24 小时内确认订单。</li><li>服务期结束后，收入按月结算。</li></ol>`

const SERVICE_CHARGE = `<h1>平台服务费说明</h1><p>个人收益为订单金额扣除 20% 平台服务费后的税前金额。本文是沙箱中的示例文本。</p>`

const cancel = (order: StoredPackage, cancelReason: string) =>
  Object.assign(order, { status: 'Cancel', cancelledAt: Date.now(), cancelReason })

const lastDayOf = ({ beginsAt, days }: StoredPackage) =>
  dayjs(beginsAt)
    .add(days - 1, 'day')
    .endOf('day')
/** Whether the doctor can refuse the package. A confirmed renewal can still be refused until its period begins. */
const isRefusable = ({ status, isRenewal }: StoredPackage) =>
  status === 'ToBeServered' || (status === 'WaitService' && !!isRenewal)
const daysLeft = (order: StoredPackage) =>
  Math.min(order.days, Math.max(0, lastDayOf(order).diff(dayjs(), 'day')))

/** The follow-up packages of the care groups that the caller leads. Cancels those that nobody has confirmed in time. */
export function ownPackages(context: Context) {
  const { world, user } = context
  for (const order of packagesIn(world))
    if (order.status === 'ToBeServered' && !secondsUntil(order.confirmBy ?? 0))
      cancel(order, '医生超时未确认')
  return ownOrders(packagesIn(world), context).filter(
    ({ teamId }) => leadOf(world, teamId)?.userId === user.id,
  )
}

function packageView(world: World, order: StoredPackage): FollowOrder {
  const { id, status, teamId, patientId, days } = order
  const { name, sexDesc, age, headPic, isFollowupVip, filingStatusDesc, disease, tnm, lastDiagnoseTypeObj } =
    patientView(world, patientId)
  const membership = teamPatientOf(world, teamId, patientId)
  const { patientGroupNames, patientTag, remark } = (membership && teamPatientView(world, membership)) ?? {}
  return {
    ...feesOf(order),
    tradeId: id,
    tradeType: 'Followup',
    tradeNo: order.number,
    status,
    statusDesc: STATUS_TEXTS[status],
    isRenewalTrade: !!order.isRenewal,
    notConfirmedExpireSeconds: status === 'ToBeServered' ? secondsUntil(order.confirmBy ?? 0) : 0,
    payment: { payCompleteTime: timeText(order.paidAt) },
    confirmDate: timeOf(order.confirmedAt),
    predictBeginDate: timeText(order.beginsAt),
    predictEndDate: timeText(lastDayOf(order).valueOf()),
    endDate: timeOf(order.endedAt),
    cancelTime: timeOf(order.cancelledAt),
    cancelReason: order.cancelReason,
    patient: {
      patientId,
      patientName: name,
      sexDesc,
      age,
      headPic,
      isFollowup: isFollowupVip,
      filingStatusDesc,
      disease,
      tnm,
      lastDiagnoseTypeObj,
    },
    team: {
      teamId,
      patientGroupNames,
      patientTag,
      remark,
      lastSendMessageTime: timeOf(membership?.lastMessageAt),
    },
    followupTradeProgress: {
      totalServiceDays: days,
      residueDays: days - daysLeft(order),
      remainderServiceDays: daysLeft(order),
      unhandleMsgCount: order.overdueMessages ?? 0,
    },
  }
}

function confirm(world: World, order: StoredPackage) {
  if (order.isRenewal) return void (order.status = 'WaitService')
  Object.assign(order, { status: 'InServer', confirmedAt: Date.now(), beginsAt: Date.now() })
  Object.assign(requireRow(patientsIn(world), order.patientId), {
    isFollowupVip: true,
    expirationDay: daysLeft(order),
    expirationDate: timeText(lastDayOf(order).valueOf()),
  })
}

export const packages = serve(
  {
    '/trade/unify-list': (body, context) => {
      const rows = ownPackages(context).filter(({ status }) => body.tradeStatusList?.includes(status) ?? true)
      const views = rows.map((order) => packageView(context.world, order))
      return { ...paged(body, views), weatherInMdtTeam: inMdtTeam(context) }
    },
    '/trade/unify-detail': ({ tradeId }, context) => {
      const orders = ownPackages(context)
      const order = requireRow(orders, tradeId)
      const relatedTradeList = orders
        .filter((other) => other !== order && other.patientId === order.patientId)
        .filter((other) => other.isRenewal && isRefusable(other))
        .map((other) => packageView(context.world, other))
      return { data: { ...packageView(context.world, order), relatedTradeList } }
    },
    '/trade/action': ({ actionType, tradeId, tradeIds, refuseReason }, context) => {
      const orders = (tradeIds ?? [tradeId]).map((id) => requireRow(ownPackages(context), id ?? undefined))
      const isOpen = ({ status }: StoredPackage) => status === 'ToBeServered'
      if (!orders.every(actionType === 'Refuse' ? isRefusable : isOpen))
        refuse(-409, '订单状态已变化，请刷新后重试')
      for (const order of orders) {
        if (actionType === 'Confirm') confirm(context.world, order)
        else cancel(order, refuseReason || refuse(-400, '请输入拒绝原因'))
      }
      return {}
    },
  },
  {
    title: '随访服务包',
    metaData: () => ({
      FollowUpIntro: INTRO,
      platformServiceChargeAnnouncement: SERVICE_CHARGE,
      PlatformCommonData: { isPersonalIncomeApp: true },
    }),
    controls: {
      shortenConfirmation: control(
        '缩短订单的确认时限',
        { tradeId: PACKAGE.unconfirmed as string, seconds: 10 },
        ({ tradeId, seconds }, world) => {
          requireRow(packagesIn(world), tradeId).confirmBy = Date.now() + seconds * 1000
        },
      ),
    },
  },
)
