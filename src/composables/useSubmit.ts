import { shallowReactive } from 'vue'
import { failedWritesSoFar } from '@/common/server/failedWrites'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { beginAction, requestReload, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/** A write that `useSubmit` has wrapped. */
export interface Submit<Args extends unknown[], Result> {
  /** Runs the write. Resolves with undefined when it was dropped, for a second tap, or when the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/** Whether an argument of the write says what the tap was for, such as a row. */
const isNamed = (arg: unknown) => typeof arg !== 'function' && !(arg instanceof Event)

/**
 * Wraps a function that writes to the server, so that several quick taps run it only once. `busy` is true until the
 * write has ended, also with an error. With `subjectOf` the write can run for several subjects at once, but only once
 * for each. Without it, a tap for another row has to wait, and the doctor is told.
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
    const endAction = beginAction(page)
    const failuresBefore = failedWritesSoFar()
    try {
      return await action(...args)
    } catch (error) {
      return ignoreNetworkError(error)
    } finally {
      underWay.delete(subject)
      endAction()
      // A refused write was mostly based on old data, and a write without an answer may have arrived: the page needs
      // new data.
      if (failedWritesSoFar() !== failuresBefore) requestReload(page)
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => underWay.size > 0 }) as Submit<Args, Result>
}
