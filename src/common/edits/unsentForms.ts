import { topPage } from '@/runtime/navigation'
import { personOf, teamPageOf, type Page } from '@/runtime/page'
import { nowText } from '../dates'
import { sendingPage } from '../server/unansweredCalls'
import { storage } from '../storage'
import {
  formKey,
  removeFormByKey,
  storeForm,
  submittedForms,
  type UnsentItem,
  type UnsentNotice,
} from './storedForms'

/** The entry of a page's form in the first screen's list of unsent items. */
export const unsentNoticeOf = (page?: Page, changes?: Partial<UnsentNotice>): UnsentNotice => ({
  what: page?.title ?? '',
  since: Date.now(),
  to: page?.plainAddress ?? page?.address ?? '',
  team: teamPageOf(page)?.team ?? storage.get('teamId'),
  platform: storage.get('userPlatform')?.platform,
  ...changes,
})

const ACTION = 'action-'
/** The storage keys of the actions that are still being sent. */
const underWay = new Set<string>()

/**
 * Sends what a tap asks for without a form, such as taking a message back. If no answer comes, as when the app ends
 * first, the first screen lists the action as an unsent item. The item stays until the same action has succeeded, or
 * until a tap opens the page that shows what has become of it. A call without a name is not listed. `act` includes the
 * checks between the tap and the call: on a slow line the app may end during them.
 */
export async function withUnsentItem<Result>(
  { what, unsentNotice }: { what?: string; unsentNotice?: Partial<UnsentNotice> },
  act: () => Promise<Result>,
) {
  if (!what) return act()
  const page = sendingPage() ?? topPage()
  const notice = unsentNoticeOf(page, { what, ...unsentNotice })
  const name = ACTION + [what, notice.whom, notice.to].filter(Boolean).join(' ')
  const submitted = { whom: page && personOf(page)?.name, ...notice }
  underWay.add(formKey(name))
  storeForm(name, { unsaved: { sent: true }, since: nowText(), submitted })
  const answer = await act().finally(() => underWay.delete(formKey(name)))
  storeForm(name, undefined)
  return answer
}

const unsentItemOf = (id: string, submitted: UnsentNotice, mayHaveArrived: boolean): UnsentItem => ({
  ...submitted,
  id,
  what: `${submitted.what}${mayHaveArrived ? '可能' : ''}未提交`,
  end: () => id.startsWith(formKey(ACTION)) && removeFormByKey(id),
})

/** Forms that were submitted and never saved: the app ended first, or the server gave no answer. */
export function listUnsentForms() {
  const forms = submittedForms().filter(({ key }) => !underWay.has(key))
  const teams = Object.entries(storage.get('create-team') ?? {})
  return [
    ...forms.map(({ key, submitted, mayHaveArrived }) => unsentItemOf(key, submitted, mayHaveArrived)),
    ...teams.flatMap(([id, { submitted }]) => (submitted ? unsentItemOf(`team-${id}`, submitted, true) : [])),
  ]
}
