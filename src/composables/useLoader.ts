import { until } from '@vueuse/core'
import { onScopeDispose, reactive, ref, watch, type Ref } from 'vue'
import { latestOnly, oncePerTick } from '@/common/latest'
import type { BodyOf, DataOf, Endpoints, RequestPath, RowOf } from '@/common/server/endpoints'
import { ignoreNetworkError, quietly, request, type RequestOptions } from '@/common/server/httpClient'
import { onReloadWanted } from '@/runtime/page'
import { bus } from '@/common/events'

/** Anything but false, which says that nothing has come. */
export type Loadable = object | string | number | true

export interface Loader<T> {
  /** False until the data have come, so that `?.`, `?? []` and `?? 0` do not take "not loaded" for "none". */
  data: T | false
  loading: boolean
  /** The last load brought nothing. What an earlier one brought is still in `data`. */
  failed: boolean
  reload(): Promise<T | false>
}

interface LoaderOptions {
  immediate?: boolean
  /** The query on which the data depend. When it changes, the former data go and the new ones load. */
  query?: () => unknown
}

/** Loads one thing, at once unless told otherwise. `load` gives undefined for a failure; the newest load wins. */
export function useLoader<T extends Loadable>(
  load: () => Promise<T | undefined>,
  { immediate = true, query }: LoaderOptions = {},
): Loader<T> {
  const data = ref(false) as Ref<T | false>
  const loading = ref(false)
  const failed = ref(false)
  const begin = latestOnly()
  /** Then nobody waits for `reload` any more, but a decision under way still needs the newest data: see `newestOf`. */
  let hasEnded = false
  onScopeDispose(() => (hasEnded = true))
  /**
   * A write has failed since the data came. If the server now refuses them they are gone, unless the page holds edits
   * of them.
   */
  let mayBeGone = false

  const reload = oncePerTick(async () => {
    const isLatest = begin()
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
    return !hasEnded && isLatest() && result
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

/** Loads anew, and resolves with the newest data or with false if they did not come. */
export async function newestOf<T>(loader: Loader<T>) {
  await loader.reload()
  // Another load may have replaced this one, as when the page has returned meanwhile. Loading again would replace that one
  // in turn, and the two could go on so for good: this one waits for the other's end.
  await until(() => loader.loading).toBe(false)
  return !loader.failed && loader.data
}

/** The calls that answer with something. A bare yes or no would read as "not loaded". */
type DataPath = { [P in RequestPath]: boolean extends DataOf<P> ? never : P }[RequestPath]
type AnswerOf<P extends RequestPath> = 'list' extends keyof Endpoints[P]['reply']
  ? RowOf<P>[]
  : NonNullable<DataOf<P>>

interface ReplyOptions<Data> extends RequestOptions {
  immediate?: boolean
  /** What a reply without any stands for. Unless given, such a reply counts as failed. */
  none?: Data
}

/**
 * The `data` of one call, or the rows of a whole list, loaded anew whenever its body changes.
 * A body of undefined, as when the page's query lacks the id, sends nothing and counts as failed.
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
