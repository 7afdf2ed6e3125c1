import type { Submitted } from '@/common/edits/storedForms'
import { usePage } from '@/runtime/page'
import { nameUntilAnswered } from '@/store/openForms'
import { matterOf } from './useUnsaved'

/**
 * For what a tap asks for without a form that would be there again, such as ending a plan: if the app ends before the
 * server has answered, the first screen names it, with the page's patient unless told otherwise.
 */
export function useNaming() {
  const page = usePage()
  return <Result>(what: string, act: () => Promise<Result>, more?: Partial<Submitted>) =>
    nameUntilAnswered(matterOf(page, { what, whom: page.owner?.name, ...more }), act)
}
