import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { bus } from '@/common/events'
import { latestOnly, oneAtATime } from '@/common/latest'
import { abortRequest, ignoreNetworkError, request } from '@/common/server/httpClient'
import { isLogin } from '@/common/server/session'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { readOn } from '@/composables/usePagedList'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { useTabBadges } from '@/store/tabBadges'
import type { MessageListItem } from '../api'
import { rangeQuery } from './ranges'
import { hasNews, listRowKey, merged, refreshed, withGroupCounts, without } from './rows'

const PATH = '/im/chat-room/listWithMessage'
const PAGE_SIZE = 20
/**
 * The page size of a refresh. It is the same for a single chat, since the server may also list groups of system
 * messages.
 */
export const REFRESH_SIZE = 500
const REFRESH_PERIOD = 3000

export type MessageList = ReturnType<typeof useMessageList>

/** The rows of the message tab. They are loaded by pages, and updated when the socket reports changed rooms. */
export function useMessageList() {
  const store = useStore()
  const signals = useTabBadges()
  const rows = shallowRef<MessageListItem[]>([])
  const loading = ref(true)
  const failed = ref(false)
  const reply = shallowRef<{ next_page?: boolean }>()
  const finished = computed(() => !!reply.value && !reply.value.next_page)
  /** How many of the server's first rows are certainly in the list. The next page is loaded from there. */
  let reach = 0
  /**
   * Lowers `reach` by the number of rows that may have changed their place: as many later rows may have moved up into
   * pages that are loaded already.
   */
  const shift = (count: number) => (reach = Math.max(0, reach - count))

  const begin = latestOnly()
  /**
   * Tells whether the answer to a request may still be shown. It may not after a newer load has begun, or after a row
   * was removed.
   */
  let isCurrent = begin()
  onScopeDispose(begin)

  function show(next: MessageListItem[]) {
    rows.value = next
    void signals.getUnRead()
  }

  function fetchRows(first: number, size: number, chatroomIds?: string[]) {
    const query = { ...rangeQuery(store.imListRangeConfig), chatroomIds }
    const sort = { physicLastMsgSenderDate: 'DESC' } as const
    return readOn(
      (page) => request(PATH, { page, size, query, sort }, { showError: false }),
      size > PAGE_SIZE ? size : 1,
      first,
    ).catch(ignoreNetworkError)
  }

  async function getGroupList() {
    const groups = await request('/message/group/list', { model: {} }).catch(ignoreNetworkError)
    if (groups?.success) rows.value = withGroupCounts(rows.value, groups.list ?? [])
  }

  /** Shows a page of rows that has loaded. The first page replaces the rows; a later one is merged into them. */
  function take(page: number, size: number, answer: { list?: MessageListItem[]; next_page?: boolean }) {
    reply.value = answer
    const list = answer.list ?? []
    reach = page > 1 ? page * size : Math.max(PAGE_SIZE, list.length)
    const next = merged(page > 1 ? rows.value : [], list)
    if (JSON.stringify(next) === JSON.stringify(rows.value)) return
    show(next)
    void getGroupList()
  }

  async function load(page: number, size = PAGE_SIZE) {
    const isLatest = (isCurrent = begin())
    abortRequest({ url: PATH })
    loading.value = true
    const answer = await fetchRows(page, size)
    if (!isLatest()) return
    loading.value = false
    failed.value = !answer?.success
    if (answer?.success) take(page, size, answer)
    else msg(answer?.message)
  }

  const sizeShown = () => Math.max(PAGE_SIZE, rows.value.length)
  const refresh = () => load(1, sizeShown())

  function reload() {
    reply.value = undefined
    rows.value = []
    return load(1)
  }

  async function loadMore() {
    if (!loading.value && reply.value?.next_page) await load(Math.floor(reach / PAGE_SIZE) + 1)
  }

  /** Shows a row that has changed, in its new place. */
  function put(row: MessageListItem) {
    shift(1)
    show(merged(rows.value, [row]))
  }

  function remove(row: MessageListItem) {
    shift(1)
    show(without(rows.value, [listRowKey(row)]))
    isCurrent = begin()
    if (loading.value) void refresh()
  }

  /**
   * Reloads a row before the doctor's action is applied to it. False if new messages have come: the row then shows
   * them, and the action was not meant for them.
   */
  async function hasNoNews(row: MessageListItem) {
    const id = listRowKey(row)
    if (row.imChatroomModel) {
      const answer = await fetchRows(1, REFRESH_SIZE, [id])
      if (!answer?.success) return msg(answer?.message ?? '网络不稳定')
      show(refreshed(rows.value, [id], answer.list ?? []))
    } else await getGroupList()
    const now = rows.value.find((each) => listRowKey(each) === id)
    // The row is gone if the chat was read or deleted on another phone.
    if (!now || !hasNews(row, now)) return !!now
    return msg('刚刚有新消息')
  }

  let imChatQueue: string[] = []
  const enqueue = (ids: string[]) => (imChatQueue = [...new Set([...ids, ...imChatQueue])])
  /** Whether the socket may have left out some changed rooms, so that all rows have to be refreshed. */
  let behind = false
  /**
   * Whether the last refresh has failed. It is repeated until it succeeds, but only the first failure shows a toast.
   */
  let failing = false

  const processImChatQueue = oneAtATime(async () => {
    if (loading.value || !isLogin() || !(behind || imChatQueue.length)) return
    const isStillCurrent = isCurrent
    const all = behind
    const size = all ? sizeShown() : REFRESH_SIZE
    const ids = imChatQueue.splice(0, REFRESH_SIZE)
    behind = false
    const answer = await fetchRows(1, size, all ? undefined : ids)
    if (answer && !answer.success && !failing) msg(answer.message)
    failing = !answer?.success
    if (!answer?.success || !isStillCurrent()) {
      behind ||= all
      enqueue(ids)
    } else if (all) {
      take(1, size, answer)
    } else {
      shift(ids.length)
      show(refreshed(rows.value, ids, answer.list ?? []))
    }
  })

  bus('CONVERSATION_LIST_UPDATED').on((update) =>
    enqueue(update?.msgExtData?.chatroomList?.map(({ imChatRoomId }) => imChatRoomId) ?? []),
  )
  useAutoRefresh((hasCome) => void (behind ||= !hasCome), { live: true })
  useIntervalFn(processImChatQueue, REFRESH_PERIOD)

  const empty = computed(() => finished.value && !rows.value.length)
  const state = { rows, reply, loading, failed, finished, empty }
  return reactive({ ...state, refresh, reload, loadMore, put, remove, hasNoNews, keyOf: listRowKey })
}
