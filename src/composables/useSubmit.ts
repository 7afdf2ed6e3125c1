import { shallowReactive } from 'vue'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { failedWritesSoFar } from '@/common/server/writes'
import { beginErrand, requestReload, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

export interface Submit<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was dropped or the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/** Whether a tap names something, such as the row that it is for. */
const isNamed = (arg: unknown) => typeof arg !== 'function' && !(arg instanceof Event)

/**
 * Wraps a write: it runs once however fast the taps, and `busy` ends however it ends. With `subjectOf` it may run for
 * several at once, but once for each. Without, a tap for another row has to wait, and the doctor is told.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
  subjectOf?: (...args: Args) => unknown,
) {
  const underWay = shallowReactive(new Map<unknown, Args>())
  const page = usePage()

  async function submit(...args: Args) {
    const subject = subjectOf?.(...args)
    const former = underWay.get(subject)
    if (former) {
      if (args.some((arg, at) => isNamed(arg) && arg !== former[at])) msg('正在处理，请稍候再试')
      return undefined
    }
    underWay.set(subject, args)
    const endErrand = beginErrand(page)
    const failuresBefore = failedWritesSoFar()
    try {
      return await action(...args)
    } catch (error) {
      return ignoreNetworkError(error)
    } finally {
      underWay.delete(subject)
      endErrand()
      // A refused write was mostly based on something out of date, and one without an answer may have been done.
      if (failedWritesSoFar() !== failuresBefore) requestReload(page)
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => underWay.size > 0 }) as Submit<Args, Result>
}
