import { shallowReactive } from 'vue'
import { ignoreNetworkError } from '@/common/httpClient'
import { beginSubmit, failedWritesSoFar, noteUnanswered } from '@/common/unanswered'
import { isRecord } from '@/common/json'
import { beginErrand, showAnew, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

export interface Submit<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was dropped or the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/** What tells one row's submit from another's on the same page. */
const idOf = (arg: unknown) => {
  const id = isRecord(arg) ? arg.id : arg
  return typeof id === 'string' && /^[\w-]+$/.test(id) ? [id] : []
}

/** Whether a tap names something, such as the row that it is for. */
const isNamed = (arg: unknown) => typeof arg !== 'function' && !(arg instanceof Event)

/**
 * Wraps a write: it runs once however fast the taps, `busy` ends however it ends, and what may have
 * arrived is not sent again without a question. With `subjectOf` it may run for several at once, but once for each.
 * Without, a tap for another row has to wait, and the doctor is told. The `form` names what is submitted, if not the
 * page's address does.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
  subjectOf?: (...args: Args) => unknown,
  form?: string,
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
    const endSubmit = beginSubmit(JSON.stringify([form || page.address, ...args.flatMap(idOf)]))
    const failuresBefore = failedWritesSoFar()
    try {
      return await action(...args)
    } catch (error) {
      noteUnanswered(error)
      return ignoreNetworkError(error)
    } finally {
      underWay.delete(subject)
      endErrand()
      endSubmit()
      // What was refused was mostly out of date, and what got no answer may have been done.
      if (failedWritesSoFar() !== failuresBefore) showAnew(page)
    }
  }

  return Object.defineProperty(submit, 'busy', { get: () => underWay.size > 0 }) as Submit<Args, Result>
}
