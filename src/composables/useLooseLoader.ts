import { onScopeDispose, reactive, ref, watch, type Ref } from 'vue'
import type { BodyOf, DataOf, Path } from '@/common/endpoints'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/httpClient'
import { latestOnly } from '@/common/latest'

/**
 * Going away: `useLoader` takes its place, feature by feature. Here "not loaded" is undefined, which `?? []`
 * and `?.` take for "none".
 */
export interface LooseLoader<T> {
  data: T | undefined
  loading: boolean
  /** The last load brought nothing. What an earlier one brought is still in `data`. */
  failed: boolean
  reload(): Promise<T | undefined>
}

/** Loads one thing, at once unless told otherwise. `load` gives undefined for a failure; the newest load wins. */
export function useLooseLoader<T>(
  load: () => Promise<T | undefined>,
  { immediate = true } = {},
): LooseLoader<T> {
  const data: Ref<T | undefined> = ref()
  const loading = ref(false)
  const failed = ref(false)
  const begin = latestOnly()
  onScopeDispose(begin)

  async function reload() {
    const isLatest = begin()
    let result: T | undefined
    loading.value = true
    try {
      result = await load().catch(ignoreNetworkError)
    } finally {
      if (isLatest()) {
        loading.value = false
        failed.value = result === undefined
        if (result !== undefined) data.value = result
      }
    }
    return isLatest() ? result : undefined
  }

  if (immediate) void reload()
  return reactive({ data, loading, failed, reload }) as LooseLoader<T>
}

/**
 * The `data` of one call, loaded anew whenever its body changes.
 * A body of undefined, as when the page's query lacks the id, sends nothing and counts as failed.
 */
export function useLooseReply<P extends Path>(
  path: P,
  body: () => BodyOf<P> | undefined | false | '',
  { immediate, ...options }: RequestOptions & { immediate?: boolean } = {},
) {
  const loader = useLooseLoader(
    async () => {
      const asked = body()
      const reply = asked ? await request(path, asked, options) : undefined
      return reply?.success && 'data' in reply ? (reply.data as NonNullable<DataOf<P>>) : undefined
    },
    { immediate },
  )
  watch(
    () => JSON.stringify(body()),
    () => {
      loader.data = undefined
      return loader.reload()
    },
  )
  return loader
}
