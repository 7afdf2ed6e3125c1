import { shallowReactive } from 'vue'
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
 * arrived is not sent again without a question. With `subjectOf` it may run for several at once, but once for each.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
  subjectOf?: (...args: Args) => unknown,
) {
  const underWay = shallowReactive(new Set<unknown>())
  const page = usePage()

  async function submit(...args: Args) {
    const subject = subjectOf?.(...args)
    if (underWay.has(subject)) return undefined
    underWay.add(subject)
    const endErrand = beginErrand(page)
    try {
      return await action(...args)
    } catch (error) {
      noteUnanswered(error)
      return ignoreNetworkError(error)
    } finally {
      underWay.delete(subject)
      endErrand()
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => underWay.size > 0 }) as Submit<Args, Result>
}
