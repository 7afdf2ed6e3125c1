import { ref } from 'vue'
import { ignoreNetworkError } from '@/common/httpClient'
import { noteUnanswered } from '@/common/unanswered'
import { beginErrand, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

export interface Submit<Args extends unknown[], Result> {
  /** Resolves with undefined when the call was dropped or the network failed. */
  (...args: Args): Promise<Result | undefined>
  readonly busy: boolean
}

/** Whether a tap names something, such as the row that it is for. */
const isSubject = (arg: unknown) => typeof arg !== 'function' && !(arg instanceof Event)

/**
 * Wraps a write: it runs once however fast the taps, `busy` ends however it ends, and what may have
 * arrived is not sent again without a question. The same for another row has to wait, and says so.
 */
export function useSubmit<Args extends unknown[], Result>(
  action: (...args: Args) => Result | Promise<Result>,
) {
  const busy = ref(false)
  const page = usePage()
  let underWay: unknown[]

  async function submit(...args: Args) {
    if (busy.value) {
      if (args.some((arg, at) => isSubject(arg) && arg !== underWay[at])) msg('正在处理，请稍候再试')
      return undefined
    }
    busy.value = true
    underWay = args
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
