import { ref } from 'vue'
import { ignoreNetworkError } from '@/common/httpClient'
import { noteUnanswered } from '@/common/unanswered'
import { beginErrand, usePage } from '@/runtime/page'

export interface Submit<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was dropped or the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/**
 * Wraps a write: it runs once however fast the taps, `busy` ends however it ends, and what may have
 * arrived is not sent again without a question.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
) {
  const busy = ref(false)
  const page = usePage()

  async function submit(...args: Args) {
    if (busy.value) return undefined
    busy.value = true
    const endErrand = beginErrand(page)
    try {
      return await action(...args)
    } catch (error) {
      noteUnanswered(error)
      return ignoreNetworkError(error)
    } finally {
      busy.value = false
      endErrand()
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => busy.value }) as Submit<Args, Result>
}
