import { teamPageOf, type Page } from '@/runtime/page'
import { storage } from '../storage'
import { formKey, removeFormByKey, submittedForms, type UnsentItem, type UnsentNotice } from './storedForms'

/** The entry of a page's form in the first screen's list of unsent items. */
export const unsentNoticeOf = (page: Page, changes?: Partial<UnsentNotice>): UnsentNotice => ({
  what: page.title ?? '',
  since: Date.now(),
  to: page.address,
  team: teamPageOf(page)?.team ?? storage.get('teamId'),
  platform: storage.get('userPlatform')?.platform,
  ...changes,
})

/** Older versions of the app have listed taps without a form, too. No save ends such an item. */
const FORMER_TAP = formKey('action-')

const unsentItemOf = (id: string, submitted: UnsentNotice, mayHaveArrived: boolean): UnsentItem => ({
  ...submitted,
  id,
  what: `${submitted.what}${mayHaveArrived ? '可能' : ''}未提交`,
  end: () => id.startsWith(FORMER_TAP) && removeFormByKey(id),
})

/** Forms that were submitted and never saved: the app ended first, or the server gave no answer. */
export function listUnsentForms() {
  const teams = Object.entries(storage.get('create-team') ?? {})
  return [
    ...submittedForms().map(({ key, submitted, mayHaveArrived }) =>
      unsentItemOf(key, submitted, mayHaveArrived),
    ),
    ...teams.flatMap(([id, { submitted }]) => (submitted ? unsentItemOf(`team-${id}`, submitted, true) : [])),
  ]
}
