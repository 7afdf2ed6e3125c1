import { computed, ref, watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useReply } from '@/composables/useLoader'
import { usePaging } from '@/composables/usePagedList'
import { onPageHide } from '@/runtime/page'
import type { Query } from '@/urls/useQuery'
import { TRANSFER_STATES } from './audit'

const PATH = '/team/patient/transfer/request/list'
const PAGE_SIZE = 10
const ALL = { label: '全部', value: '' }

const SENT = {
  name: '我转出的',
  transferListType: 'MY',
  filterName: 'transferType',
  filters: [ALL, { label: '转给团队', value: 'TEAM' }, { label: '转给医生', value: 'PHYSICIAN' }],
  firstFilter: '',
  totalLabel: '共转出患者:',
  emptyText: '暂无转出患者',
} as const

const RECEIVED = {
  name: '我接管的',
  transferListType: 'NEED',
  filterName: 'status',
  filters: [
    ALL,
    ...(['Submit', 'Audited', 'Rejected', 'Invalid'] as const).map((value) => ({
      label: TRANSFER_STATES[value].text,
      value,
    })),
  ],
  firstFilter: 'Submit',
  totalLabel: '共处理患者:',
  emptyText: '暂无接管患者',
} as const

/** The tabs, the filter and the rows of the transfer requests. */
export function useTransferRequests({
  current,
  forceCurrent,
  transferId,
}: Query<'pages/team/transfer/transfer-request'>) {
  const tabIndex = ref(current === '1' ? 1 : 0)
  const tab = computed(() => (tabIndex.value ? RECEIVED : SENT))
  const filter = ref('')
  /** Whether the doctor has chosen the filter. Otherwise it is the tab's own first filter. */
  const isFiltered = ref(false)
  /** The request that the first load has to reach. */
  let targetId = transferId
  /** A page of the list spans this many of the server's pages. */
  let span = 1

  const list = usePaging(
    () => {
      const { transferListType, filterName } = tab.value
      return { transferListType, [filterName]: filter.value }
    },
    async (query, page, size) => {
      if (targetId) await locate(targetId)
      return request(PATH, { page, size: size * span, query })
    },
    { size: PAGE_SIZE },
  )

  async function locate(id: string) {
    const query = { transferListType: tab.value.transferListType }
    const body = { page: 1, size: PAGE_SIZE, query, transferType: filter.value, transferId: id }
    const reply = await request(PATH, body).catch(ignoreNetworkError)
    if (!reply?.success || targetId !== id) return
    span = reply.page || 1
    targetId = undefined
  }

  const waiting = useReply('/team/patient/transfer/non-checked', () => ({}), { showError: false })
  const tabs = computed(() => [
    { name: SENT.name },
    { name: RECEIVED.name, count: waiting.data || undefined },
  ])

  // Waiting requests turn the screen to them, unless it was opened for something else or is in use by then.
  const stay = watch(
    () => waiting.data,
    (count) => count && !tabIndex.value && !transferId && forceCurrent !== 'true' && changeTab(1),
    { once: true },
  )
  onPageHide(stay)

  function show(value: string, byDoctor: boolean) {
    stay()
    filter.value = value
    isFiltered.value = byDoctor
    targetId = undefined
    span = 1
    return Promise.all([list.reload(), waiting.reload()])
  }

  function changeTab(index: number) {
    if (index === tabIndex.value) return
    tabIndex.value = index
    return show(tab.value.firstFilter, false)
  }

  const refresh = () => Promise.all([list.refresh(), waiting.reload()])
  useAutoRefresh(refresh)

  const chooseFilter = (value: string) => show(value, true)
  return { tabs, tabIndex, tab, filter, isFiltered, list, changeTab, chooseFilter, refresh, stay }
}
