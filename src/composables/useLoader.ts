import { until } from '@vueuse/core'
import { onScopeDispose, reactive, ref, watch, type Ref } from 'vue'
import { bus } from '@/common/events'
import { latestOnly, oncePerTick } from '@/common/latest'
import type { BodyOf, DataOf, Endpoints, RequestPath, RowOf } from '@/common/server/endpoints'
import { ignoreNetworkError, quietly, request, type RequestOptions } from '@/common/server/httpClient'
import { onReloadWanted } from '@/runtime/page'

/** What a loader can load. False is excluded, since it means "not loaded". */
export type Loadable = object | string | number | true

/** What `useLoader` gives: the data, and how their loading stands. */
export interface Loader<T> {
  /** False until the data have come, so that `?.`, `?? []` and `?? 0` do not take "not loaded" for "none". */
  data: T | false
  loading: boolean
  /** Whether the last load failed. `data` still holds the result of an earlier one. */
  failed: boolean
  reload(): Promise<T | false>
}

interface LoaderOptions {
  immediate?: boolean
  /** The values on which the data depend. When one changes, the old data are dropped and new ones loaded. */
  query?: () => unknown
}

/**
 * Loads data for a component, at once unless told otherwise. `load` gives undefined for a failure; the newest load
 * wins.
 */
export function useLoader<T extends Loadable>(
  load: () => Promise<T | undefined>,
  { immediate = true, query }: LoaderOptions = {},
): Loader<T> {
  const data = ref(false) as Ref<T | false>
  const loading = ref(false)
  const failed = ref(false)
  const begin = latestOnly()
  /**
   * Whether the component has closed. A `reload` that was under way resolves with false, but still updates `data`:
   * `loadNewest` may need them for a decision that is being sent.
   */
  let hasEnded = false
  onScopeDispose(() => (hasEnded = true))
  /**
   * Whether the data may have been deleted, since a write has failed. If the server then refuses to give the data, they
   * count as deleted and are dropped, unless the page has unsaved edits.
   */
  let mayBeGone = false

  const reload = oncePerTick(async () => {
    const isLatest = begin()
    const hadEnded = hasEnded
    let result: T | false = false
    let isAnswered = true
    loading.value = true
    try {
      result =
        (await load().catch((error: unknown) => {
          isAnswered = false
          return ignoreNetworkError(error)
        })) ?? false
    } finally {
      if (isLatest()) {
        loading.value = false
        failed.value = result === false
        if (result !== false || (isAnswered && mayBeGone)) data.value = result
        if (result !== false) mayBeGone = false
      }
    }
    return hasEnded === hadEnded && isLatest() && result
  })

  if (immediate) void reload()
  bus('line-back').on(() => failed.value && quietly(reload))
  onReloadWanted(({ guards }) => {
    if (data.value === false && !failed.value) return
    mayBeGone = !guards.some((guard) => guard.isEdited())
    return reload()
  })
  if (query) {
    watch(
      () => JSON.stringify(query()),
      () => {
        data.value = false
        return reload()
      },
    )
  }
  return reactive({ data, loading, failed, reload }) as Loader<T>
}

/** Loads a loader's data again. Resolves with the newest data, or with false if the load failed. */
export async function loadNewest<T>(loader: Loader<T>) {
  await loader.reload()
  // Another load may have replaced this one, for example because the page has returned. A third load would replace that
  // one in turn, and so on without end, so this only waits until no load is running.
  await until(() => loader.loading).toBe(false)
  return !loader.failed && loader.data
}

/** The paths of the server whose reply has data. A boolean is excluded, since false means "not loaded". */
type DataPath = { [P in RequestPath]: boolean extends DataOf<P> ? never : P }[RequestPath]
type AnswerOf<P extends RequestPath> = 'list' extends keyof Endpoints[P]['reply']
  ? RowOf<P>[]
  : NonNullable<DataOf<P>>

interface ReplyOptions<Data> extends RequestOptions {
  immediate?: boolean
  /** The data to use if a reply has none. Without this option, such a reply counts as failed. */
  none?: Data
}

/**
 * The `data` of one call, or the rows of a whole list, loaded again whenever the call's body changes. A body of
 * undefined, as when the page's query lacks the id, sends nothing and counts as failed.
 */
export function useReply<P extends DataPath>(
  path: P,
  body: () => BodyOf<P> | undefined | false | '',
  { immediate, none, ...options }: ReplyOptions<AnswerOf<P>> = {},
) {
  return useLoader(
    async () => {
      const asked = body()
      const reply = asked ? await request(path, asked, options) : undefined
      if (!reply?.success) return undefined
      const { data, list }: { success: true; data?: Loadable; list?: unknown[] } = reply
      return data ?? list ?? none
    },
    { immediate, query: body },
  ) as Loader<AnswerOf<P>>
}
