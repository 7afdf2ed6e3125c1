import { computed, reactive, ref } from 'vue'
import { trackTap } from '@/common/trackTap'
import { isUnchanged } from '@/composables/unchanged'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader, useReply } from '@/composables/useLoader'
import { usePaging, type PageReply } from '@/composables/usePagedList'
import { onReachBottom } from '@/runtime/page'
import type { FilterOption } from './api'

export interface BoardTab {
  name: string
  /** The analytics event of the actions on this tab. */
  event: string
}

interface BoardSetup<Tab extends BoardTab, Row> {
  tabs: readonly [Tab, ...Tab[]]
  /** The tab to show first, as the page's query gives it. */
  current?: string
  countsPath: '/app/home/consultation' | '/app/home/daily' | '/app/home/project'
  /** Loads one page of to-dos. `chosen` holds the ids that each filter is set to. */
  fetchPage(tab: Tab, paging: { page: number; size: number }, chosen: string[][]): Promise<PageReply<Row>>
  key(row: Row): unknown
  /**
   * The part of a row on which the doctor's decision depends. If it has changed since the row was loaded, the decision
   * is not sent.
   */
  about(row: Row, tab: Tab): unknown
  /** The label of each filter while it is not set. */
  filterLabels?: string[]
  /** Loads the options of each filter; undefined keeps the present ones. */
  fetchOptions?(tab: Tab): Promise<FilterOption[][] | undefined>
}

/** With fewer rows than this, the list reloads from its first page. */
const FEWEST_ROWS = 4

/** What the three to-do pages share: tabs with counts, filters, and a list that loses each row once it is handled. */
export function useTodoBoard<Tab extends BoardTab, Row>(setup: BoardSetup<Tab, Row>) {
  const { tabs, filterLabels = [] } = setup
  const current = ref(tabs[Number(setup.current)] ? Number(setup.current) : 0)
  const tab = computed(() => tabs[current.value] ?? tabs[0])
  const applied = ref<FilterOption[][]>([])

  const counts = useReply(setup.countsPath, () => ({}), { immediate: false })
  const options = useLoader(async () => setup.fetchOptions?.(tab.value), { immediate: false })
  const list = usePaging(
    () => ({
      tab: current.value,
      chosen: filterLabels.map((_, at) => applied.value[at]?.map(({ dataId }) => dataId) ?? []),
    }),
    (query, page, size) => setup.fetchPage(tabs[query.tab] ?? tabs[0], { page, size }, query.chosen),
    { immediate: false, key: setup.key },
  )

  function reload() {
    void counts.reload()
    void options.reload()
    return list.refresh()
  }
  useAutoRefresh(reload, { immediate: true })
  onReachBottom(counts.reload)

  function selectTab(index: number) {
    if (index !== current.value) {
      applied.value = []
      options.data = false
    }
    current.value = index
    return reload()
  }

  function applyFilter(at: number, choice: FilterOption[]) {
    applied.value[at] = choice
    return list.reload()
  }

  /** Removes a row after the server has accepted it as handled. */
  function settle(row: Row) {
    list.remove(row)
    // If a further page is loading, it was requested before this row was removed, and would skip a row. So the list is
    // read again.
    if (list.rows.length < FEWEST_ROWS) void list.reload()
    else if (list.loading) void list.refresh()
    void counts.reload()
    void options.reload()
  }

  /**
   * Sends the doctor's decision about a row, and removes the row from the list. Resolves with true only if the server
   * has accepted the decision. If there is nothing left to decide, the question closes.
   */
  async function decide(row: Row, send: () => Promise<{ success: boolean }>, closeQuestion = () => {}) {
    if (!(await isUnchanged(row, list.read(row), (each) => setup.about(each, tab.value)))) {
      closeQuestion()
      return false
    }
    if (!(await send()).success) return false
    closeQuestion()
    settle(row)
    return true
  }

  const tabNames = computed(() =>
    tabs.map(({ name }, at) => ({
      name: counts.data ? `${name}(${counts.data.dataTotalList?.[at]?.count ?? 0})` : name,
    })),
  )

  /**
   * The filters above the list. They show if the first filter has options, or if any filter is set, so that the doctor
   * can remove it.
   */
  const filters = computed(() => {
    const offered = options.data || []
    return offered[0]?.length || applied.value.flat().length
      ? filterLabels.map((label, at) => ({
          label,
          options: offered[at] ?? [],
          applied: applied.value[at] ?? [],
        }))
      : []
  })

  /** Tells the analytics what the doctor did with a to-do. `type` is 1 for handling it and 0 for skipping it. */
  const track = (type: 0 | 1, channel: string) =>
    trackTap(tab.value.event, { name: tab.value.name, type, channel })

  const view = reactive({ current, tabNames, filters, selectTab, applyFilter })
  return { view, list, tab, decide, track }
}

export type BoardView = ReturnType<typeof useTodoBoard>['view']
