import { ref } from 'vue'
import { ignoreNetworkError } from '@/common/httpClient'

export interface Submit<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was dropped or the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/** Wraps a write: it runs once however fast the taps, and `busy` ends however it ends. */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
) {
  const busy = ref(false)

  async function submit(...args: Args) {
    if (busy.value) return undefined
    busy.value = true
    try {
      return await action(...args)
    } catch (error) {
      return ignoreNetworkError(error)
    } finally {
      busy.value = false
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => busy.value }) as Submit<Args, Result>
}
