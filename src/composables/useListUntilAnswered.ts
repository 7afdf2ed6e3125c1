import type { UnsentNotice } from '@/common/edits/storedForms'
import { usePage } from '@/runtime/page'
import { listUntilAnswered } from '@/store/unsentForms'
import { unsentNoticeOf } from './useUnsaved'

/**
 * For a tap that sends something without a form, such as ending a plan. If the app ends before the server has answered,
 * the first screen lists `what` as an unsent item, with the page's patient unless `more` says otherwise.
 */
export function useListUntilAnswered() {
  const page = usePage()
  return <Result>(what: string, act: () => Promise<Result>, more?: Partial<UnsentNotice>) =>
    listUntilAnswered(unsentNoticeOf(page, { what, whom: page.owner?.name, ...more }), act)
}
