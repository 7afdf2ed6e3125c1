import { useIntervalFn } from '@vueuse/core'
import { computed, onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { abortRequest, ignoreNetworkError, request } from '@/common/httpClient'
import { latestOnly } from '@/common/latest'
import { isLogin } from '@/common/signIn'
import { useBusEvent } from '@/composables/useEvent'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { useTabSignals } from '@/store/tabSignals'
import type { MessageListItem } from '../api'
import { rangeQuery } from './ranges'
import { identityOf, merged, refreshed, withGroupCounts, without } from './rows'

const PATH = '/im/chat-room/listWithMessage'
const PAGE_SIZE = 20
const REFRESH_SIZE = 500
const REFRESH_PERIOD = 3000

export type MessageList = ReturnType<typeof useMessageList>

/** The rows of the message tab: loaded by pages, and kept current from the rooms that the socket names. */
export function useMessageList() {
  const store = useStore()
  const signals = useTabSignals()
  const rows = computed(() => store.messageList)
  const loading = ref(true)
  const failed = ref(false)
  /** The last page that was loaded. */
  const reply = shallowRef<{ page: number; next_page?: boolean }>()
  const finished = computed(() => !!reply.value && !reply.value.next_page)
  /** A row was taken away, so the server's later rows have moved up into the last page. */
  let shifted = false

  const begin = latestOnly()
  /** Replies belong to the filters and the user of their request. */
  let sinceRestart = begin()
  onScopeDispose(begin)

  function show(next: readonly MessageListItem[]) {
    store.SET_MESSAGE_LIST([...next])
    void signals.getUnRead()
  }

  async function fetchRows(page: number, size: number, chatroomIds?: string[]) {
    const query = { ...rangeQuery(store.imListRangeConfig), chatroomIds }
    const body = { page, size, query, sort: { physicLastMsgSenderDate: 'DESC' } } as const
    return request(PATH, body, { showError: false }).catch(ignoreNetworkError)
  }

  async function getGroupList() {
    const groups = await request('/message/group/list', { model: {} }).catch(ignoreNetworkError)
    if (groups?.success) store.SET_MESSAGE_LIST(withGroupCounts(rows.value, groups.list ?? []))
  }

  /** Merges a page into the rows shown. */
  async function getList(page: number) {
    const isCurrent = sinceRestart
    loading.value = true
    const answer = await fetchRows(page, PAGE_SIZE)
    if (!isCurrent()) return
    loading.value = false
    failed.value = !answer?.success
    if (!answer?.success) return msg(answer?.message)
    if (page >= (reply.value?.page ?? 0)) reply.value = { page, next_page: answer.next_page }
    show(merged(rows.value, answer.list ?? []))
    void getGroupList()
  }

  function reload() {
    sinceRestart = begin()
    abortRequest({ url: PATH })
    reply.value = undefined
    shifted = false
    store.SET_MESSAGE_LIST([])
    return getList(1)
  }

  async function loadMore() {
    if (loading.value || !reply.value?.next_page) return
    const again = shifted
    shifted = false
    await getList(reply.value.page + (again ? 0 : 1))
    if (failed.value) shifted ||= again
  }

  function remove(row: MessageListItem) {
    shifted = true
    show(without(rows.value, [identityOf(row)]))
  }

  let imChatQueue: string[] = []
  /** A refresh is tried until it succeeds, but its failure is told once. */
  let failing = false
  const enqueue = (ids: string[]) => (imChatQueue = [...new Set([...ids, ...imChatQueue])])

  const processImChatQueue = useSubmit(async () => {
    if (!imChatQueue.length || !isLogin()) return
    const isCurrent = sinceRestart
    const ids = imChatQueue.splice(0, REFRESH_SIZE)
    const answer = await fetchRows(1, REFRESH_SIZE, ids)
    if (!isCurrent()) return enqueue(ids)
    if (answer?.success) show(refreshed(rows.value, ids, answer.list ?? []))
    else enqueue(ids)
    if (answer && !answer.success && !failing) msg(answer.message)
    failing = !answer?.success
  })

  useBusEvent('CONVERSATION_LIST_UPDATED', (update) =>
    enqueue(update?.msgExtData?.chatroomList?.map(({ imChatRoomId }) => imChatRoomId) ?? []),
  )
  useIntervalFn(processImChatQueue, REFRESH_PERIOD)

  const empty = computed(() => finished.value && !rows.value.length)
  const state = { rows, reply, loading, failed, finished, empty }
  return reactive({ ...state, getList, reload, loadMore, remove, keyOf: identityOf })
}
