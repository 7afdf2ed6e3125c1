import { nowText } from '@/common/dates'
import { storeDraft } from '@/common/edits/drafts'
import { parseJson } from '@/common/json'
import { storage } from '@/common/storage'
import { deviceStorage } from '@/platform/storage'
import type { OpenMatter } from './openMatters'

interface Form {
  unsaved?: { sent?: unknown }
  submitted?: Omit<OpenMatter, 'id'>
}

const ACTION = 'form-action-'
/** Its answer may still come. */
const underWay = new Set<string>()

/**
 * For what a tap asks for without a form that would be there again, such as taking a message back. Without an answer, as when
 * the app ends first, the first screen names it until it is done, or a tap there opens the page that shows what has become of it.
 */
export async function nameUntilAnswered<Result>(
  submitted: Omit<OpenMatter, 'id'>,
  act: () => Promise<Result>,
) {
  const key = `${ACTION}${submitted.what} ${submitted.to}` as const
  underWay.add(key)
  storeDraft(key, { unsaved: { sent: true }, since: nowText(), submitted })
  const answer = await act().finally(() => underWay.delete(key))
  storeDraft(key, undefined)
  return answer
}

function matterIn(id: string, { unsaved, submitted }: Form = {}): OpenMatter | [] {
  if (!submitted || underWay.has(id)) return []
  const what = `${submitted.what}${unsaved?.sent ? '可能' : ''}未提交`
  return { ...submitted, id, what, end: () => id.startsWith(ACTION) && deviceStorage.remove(id) }
}

/** Forms that were submitted and never saved: their app ended first, or the server gave no answer. */
export function openForms() {
  const keys = deviceStorage.keys().filter((id) => id.startsWith('form-'))
  const teams = Object.entries(storage.get('create-team') ?? {})
  return [
    ...keys.flatMap((id) => matterIn(id, parseJson<Form>(deviceStorage.get(id)))),
    ...teams.flatMap(([id, { submitted }]) => matterIn(`team-${id}`, { submitted, unsaved: { sent: true } })),
  ]
}
