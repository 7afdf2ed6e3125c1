import { nowText } from '@/common/dates'
import {
  formKey,
  removeFormByKey,
  storeForm,
  submittedForms,
  type UnsentNotice,
} from '@/common/edits/storedForms'
import { storage } from '@/common/storage'
import type { UnsentItem } from './unsentItems'

const ACTION = 'action-'
/** The keys of actions that are still being sent. */
const underWay = new Set<string>()

/**
 * For a tap that sends something without a form, such as taking a message back. If no answer comes, as when the app
 * ends first, the first screen lists the action as an unsent item. The item stays until the same action has succeeded,
 * or until a tap opens the page that shows what has become of it.
 */
export async function listUntilAnswered<Result>(submitted: UnsentNotice, act: () => Promise<Result>) {
  const name = `${ACTION}${submitted.what} ${submitted.to}`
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
