import type { Submitted } from '@/common/edits/storedForms'
import { usePage } from '@/runtime/page'
import { nameUntilAnswered } from '@/store/openForms'
import { matterOf } from './useUnsaved'

/**
 * For a tap that sends something without a form, such as ending a plan. If the app ends before the server has answered,
 * the first screen names what was asked for, with the page's patient unless told otherwise.
 */
export function useNaming() {
  const page = usePage()
  return <Result>(what: string, act: () => Promise<Result>, more?: Partial<Submitted>) =>
    nameUntilAnswered(matterOf(page, { what, whom: page.owner?.name, ...more }), act)
}
