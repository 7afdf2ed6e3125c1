import { computed, onScopeDispose, reactive, ref, shallowRef, toRaw, watch, type Ref } from 'vue'
import { bus } from '@/common/events'
import { isRecord } from '@/common/json'
import { latestOnly, oncePerTick } from '@/common/latest'
import type {
  BodyOf,
  PageQuery,
  Paging,
  QueryOf,
  ReplyOf,
  RequestPath,
  RowOf,
} from '@/common/server/endpoints'
import {
  ignoreNetworkError,
  NetworkError,
  quietly,
  request,
  type RequestOptions,
} from '@/common/server/httpClient'
import { onReloadWanted } from '@/runtime/page'

/** The server's reply with one page of a list. */
export interface PageReply<Row> {
  success: boolean
  list?: Row[]
  total?: Paging
  next_page?: boolean
}

/** A list that loads page by page, with the rows that have come so far. */
export interface PagedRows<Row, Reply = PageReply<Row>> {
  rows: Row[]
  /**
   * How many rows the server holds, less those removed from the list here. Undefined, which draws as nothing, until
   * known.
   */
  total: number | undefined
  /** The latest successful reply, for its fields beside the rows. */
  reply: (Reply & { success: true }) | undefined
  loading: boolean
  failed: boolean
  finished: boolean
  /** Whether the list has loaded and has no rows. */
  empty: boolean
  /** Loads the first page again. The old rows stay until it has come. */
  reload(): Promise<void>
  /** Loads as many rows again as are shown, so that the scroll position stays. */
  refresh(): Promise<void>
  /** Starts again with `count` rows at once, but no fewer than a page; pages of the usual size follow. */
  loadFirst(count: number): Promise<void>
  loadMore(): Promise<void>
  /** Loads the whole list again. Resolves with false if it didn't come, or the list started over. */
  readAll(): Promise<boolean>
  /**
   * Reads one row again, wherever it is in the server's list by now; undefined if the server no longer lists it.
   * Doesn't change the list here, and throws if the server gives no answer.
   */
  read(row: Row): Promise<Row | undefined>
  /** Takes a row out of the list that the server no longer lists. */
  remove(row: Row): void
  /** Empties the list, and drops any load under way. */
  clear(): void
  keyOf(row: Row): unknown
}

interface PagingOptions<Row> {
  size?: number
  /**
   * Whether the first page loads at once. If false, nothing loads before the first `reload`, for a page that reloads
   * whenever it shows.
   */
  immediate?: boolean
  /** Gives the value that tells a row from the others; by default its `id`. */
  key?: (row: Row) => unknown
}

/** The size of the pages that `read` asks for. It is large, since nobody waits for the first of these pages. */
const LARGE_PAGE = 200

/** How often `readOn` starts over if the list keeps changing. */
const MAX_STARTS = 5

/**
 * Whether more pages follow in the server's list. The server may set only one of the two fields, and leave the other at
 * 0 or false. Even after an empty page there may be more, if all its records were deleted.
 */
export const hasNext = ({ list, next_page, total }: PageReply<unknown>, page: number) =>
  page < (total?.total_page ?? 0) || (!!next_page && !!list?.length)

type Reading<Reply> = Reply & {
  /** The number of the last page that was read. */
  page?: number
  /** How many rows the server holds. Some lists say it on their first page only, and on later ones 0 or nothing. */
  counted?: number
}

/**
 * Reads pages until `count` rows have come, since a server may give fewer rows than it was asked for. If the number of
 * rows changes in between, one row would be missed, so the reading starts again.
 */
export async function readOn<Reply extends PageReply<unknown>>(
  fetchPage: (page: number) => Promise<Reply | undefined>,
  count: number,
  first = 1,
): Promise<Reading<Reply> | undefined> {
  let list: unknown[] = []
  let counted: number | undefined
  let starts = 1
  for (let page = first; starts <= MAX_STARTS; page += 1) {
    const answer = await fetchPage(page)
    if (!answer?.success) return answer
    const before = counted
    counted = answer.total?.total || before
    if (before && counted !== before) {
      list = []
      counted = undefined
      page = first - 1
      starts += 1
    } else {
      list = list.concat(answer.list ?? [])
      const next_page = hasNext(answer, page)
      if (list.length >= count || !next_page) return { ...answer, list, next_page, page, counted }
    }
  }
  return undefined
}

const idOf = (row: unknown) => (isRecord(row) ? row.id : undefined) ?? row

/** Gives the query of a list. If it is undefined, false or '', nothing is sent and the list stays empty. */
type Asking<Query> = () => Query | undefined | false | ''

/**
 * A list that loads page by page from any source. Most lists need only `usePagedList`. When the query changes, the old
 * rows are dropped and the list starts again.
 */
export function usePaging<Query, Row>(
  query: Asking<Query>,
  fetchPage: (query: Query, page: number, size: number) => Promise<PageReply<Row> | undefined>,
  { size = 10, immediate = true, key: keyOf = idOf }: PagingOptions<Row> = {},
) {
  const rows: Ref<Row[]> = ref([])
  const reply = shallowRef<PageReply<Row>>()
  const counted = ref<number>()
  const total = computed(() => counted.value ?? (reply.value && rows.value.length))
  const loading = ref(false)
  const failed = ref(false)
  const finished = ref(false)
  /** How far into the server's list the rows reach. Removing a row moves the later ones up. */
  let reach = 0
  /** The query of the rows that are shown or being loaded; undefined before the first load. */
  let loadedQuery: string | undefined
  const queryText = () => JSON.stringify(query() || false)
  const begin = latestOnly()
  onScopeDispose(begin)

  /** Loads a page, or `count` rows, and then shows them. False if they didn't come or are no longer wanted. */
  async function load(page: number, pageSize: number, kept: () => Row[], count = 1): Promise<boolean> {
    const isLatest = begin()
    const current = query()
    loadedQuery = queryText()
    if (!current) {
      finished.value = true
      return true
    }
    loading.value = true
    let answer: Reading<PageReply<Row>> | undefined
    try {
      answer = await readOn(
        async (next) => (isLatest() ? fetchPage(current, next, pageSize) : undefined),
        count,
        page,
      ).catch(ignoreNetworkError)
    } finally {
      if (isLatest()) {
        loading.value = false
        failed.value = !answer?.success
      }
    }
    if (!isLatest() || !answer?.success) return false

    const list = answer.list ?? []
    const before = page > 1 ? counted.value : undefined
    const now = answer.counted ?? (list.length ? before : undefined)
    // Starts the list again if rows were added on the server or removed there since the last page: another row would be
    // missed.
    if (before && now !== before) return load(1, pageSize, () => [], kept().length + count)
    const known = new Map(toRaw(kept()).map((row) => [keyOf(row), row]))
    for (const row of list) if (!known.has(keyOf(row))) known.set(keyOf(row), row)
    rows.value = [...known.values()]
    reply.value = answer
    counted.value = now
    reach = (answer.page ?? page) * pageSize
    // Counts only the rows that have come, since the server may give fewer than a large page asks for.
    if (pageSize !== size) reach = Math.min(reach, Math.max(size, rows.value.length))
    finished.value = !answer.next_page
    return true
  }

  function dropFormer() {
    if (loadedQuery !== queryText()) clear()
  }

  async function loadFirst(count: number) {
    dropFormer()
    await load(1, Math.max(count, size), () => [], count > size ? count : 1)
  }

  const reload = () => loadFirst(size)
  const refresh = oncePerTick(async () => {
    dropFormer()
    // Asks for as many rows as are on the screen: the pages read so far may hold fewer rows than their size.
    await load(1, Math.max(1, Math.ceil(reach / size)) * size, () => [], Math.max(1, rows.value.length))
  })

  async function loadMore() {
    dropFormer()
    if (loading.value || finished.value) return
    await load(Math.floor(reach / size) + 1, size, () => rows.value)
  }

  const readAll = async () => loadedQuery === queryText() && load(1, total.value || size, () => [], Infinity)

  async function read(wanted: Row) {
    const current = query()
    // A row without an id is compared by its whole content.
    const nameOf = (each: Row) => JSON.stringify(keyOf(each))
    for (let page = 1; ; page += 1) {
      const answer = current ? await fetchPage(current, page, LARGE_PAGE) : undefined
      if (!answer?.success) throw new NetworkError()
      const found = answer.list?.find((row) => nameOf(row) === nameOf(wanted))
      if (found || !hasNext(answer, page)) return found
    }
  }

  function remove(row: Row) {
    const before = rows.value.length
    rows.value = rows.value.filter((other) => keyOf(other) !== keyOf(row))
    const removed = before - rows.value.length
    reach = Math.max(0, reach - removed)
    if (counted.value) counted.value -= removed
  }

  function clear() {
    begin()
    rows.value = []
    reply.value = undefined
    counted.value = undefined
    reach = 0
    loading.value = failed.value = finished.value = false
  }

  if (immediate) void reload()
  bus('line-back').on(() => failed.value && quietly(refresh))
  onReloadWanted(() => loadedQuery !== undefined && refresh())
  watch(queryText, (text) => (loadedQuery === undefined || loadedQuery === text ? undefined : reload()))
  const empty = computed(() => finished.value && !rows.value.length)
  const state = { rows, total, reply, loading, failed, finished, empty }
  const actions = { reload, refresh, loadFirst, loadMore, readAll, read, remove, clear }
  return reactive({ ...state, ...actions, keyOf }) as PagedRows<Row>
}

interface ListOptions<P extends RequestPath> extends PagingOptions<RowOf<P>>, RequestOptions {
  sort?: PageQuery<unknown>['sort']
  /** Further fields of the call's body, beside `page`, `size` and `query`. */
  body?: () => Partial<BodyOf<P>>
}

/**
 * The rows of a call that gives a list in pages. The list starts over whenever `query` changes. Draw it with
 * `PagedList`.
 */
export function usePagedList<P extends RequestPath>(
  path: P,
  query: Asking<QueryOf<P>>,
  options: ListOptions<P> = {},
) {
  const list = usePaging(
    () => {
      const asked = query()
      return asked && { query: asked, sort: options.sort, ...options.body?.() }
    },
    (filter, page, size) =>
      request(path, { page, size, ...filter } as BodyOf<P>, options) as Promise<PageReply<RowOf<P>>>,
    options,
  )
  return list as PagedRows<RowOf<P>, ReplyOf<P>>
}
