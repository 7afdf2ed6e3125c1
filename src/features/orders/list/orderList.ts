import { request } from '@/common/server/httpClient'
import type { PageReply } from '@/composables/usePagedList'
import type {
  FollowOrder,
  FollowStatus,
  InquiryStatus,
  MdtOrder,
  MdtStatus,
  OrderCounts,
  Trade,
} from '../api'
import { STATUS_TAB, ORDER_KIND } from '../routing'

const KIND_NAMES = ['个人问诊', 'MDT问诊', '随访服务包']

interface Group {
  name: string
  personal: InquiryStatus | ''
  mdt: MdtStatus[] | ''
  follow: FollowStatus[] | null
  /** The fields of `OrderCounts` that count this tab's orders, one field for each kind of order. */
  counters: (keyof OrderCounts)[]
}

const GROUPS: [Group, Group, Group] = [
  {
    name: '待服务',
    personal: 'Init',
    mdt: ['ToBeServered'],
    follow: ['WaitService', 'ToBeServered'],
    counters: ['initInquiryTradeCount', 'toBeServeredTotalCount', 'toBeServeredFollowUpTradeCount'],
  },
  {
    name: '服务中',
    personal: 'Confirm',
    mdt: ['InServer', 'WaitFillInReport'],
    follow: ['InServer'],
    counters: ['confirmInquiryTradeCount', 'inServerTotalCount', 'inServerFollowUpTradeCount'],
  },
  {
    name: '全部订单',
    personal: '',
    mdt: '',
    follow: null,
    counters: ['totalInquiryTradeCount', 'totalMdtTradeCount', 'totalTradeFollowCount'],
  },
]

const groupAt = (index: number) => GROUPS[index] ?? GROUPS[0]

/** The index of the tab that a text from the page's query names; 0 for an unknown text. */
export const tabIndex = (text?: string) => (text === '1' || text === '2' ? Number(text) : 0)

const label = (name: string, counters: (keyof OrderCounts)[], counts: OrderCounts | false) =>
  counts ? `${name}(${counters.reduce((sum, counter) => sum + (counts[counter] ?? 0), 0)})` : name

export const statusTabLabels = (counts: OrderCounts | false) =>
  GROUPS.map(({ name, counters }) => label(name, counters, counts))

export const kindTabs = (group: number, counts: OrderCounts | false) =>
  KIND_NAMES.map((name, kind) => ({
    name: label(name, groupAt(group).counters.slice(kind, kind + 1), counts),
  }))

export interface OrderListFilter {
  group: number
  kind: number
  onlyToBeConfirmed: boolean
}

/** A row of the order list. It holds its order under the name of the order's kind. */
export interface ListedOrder {
  id?: string
  personal?: Trade
  mdt?: MdtOrder
  follow?: FollowOrder
}

export async function fetchOrders(
  { group, kind, onlyToBeConfirmed }: OrderListFilter,
  page: number,
  size: number,
): Promise<PageReply<ListedOrder> & { weatherInMdtTeam?: boolean }> {
  const filter = groupAt(group)
  if (kind === ORDER_KIND.personal) {
    const query = { status: filter.personal, teamId: '' }
    const reply = await request('/trade/list', { page, size, query })
    if (!reply.success) return reply
    return { ...reply, list: reply.list.map((personal) => ({ id: personal.id, personal })) }
  }
  if (kind === ORDER_KIND.mdt) {
    const reply = await request('/trade/mdt/list', { page, size, query: { tradeStatus: filter.mdt } })
    if (!reply.success) return reply
    return { ...reply, list: reply.list.map((mdt) => ({ id: mdt.mdtTrade?.tradeId, mdt })) }
  }
  const reply = await request('/trade/unify-list', {
    page,
    size,
    tradeStatusList: onlyToBeConfirmed && group === STATUS_TAB.toServe ? ['ToBeServered'] : filter.follow,
    tradeType: 'Followup',
    tradeTypeList: ['Followup'],
  })
  if (!reply.success) return reply
  return { ...reply, list: reply.list.map((follow) => ({ id: follow.tradeId, follow })) }
}
