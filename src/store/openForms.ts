import { parseJson } from '@/common/json'
import { storage } from '@/common/storage'
import { deviceStorage } from '@/platform/storage'
import type { OpenMatter } from './openMatters'

interface Form {
  unsaved?: { sent?: unknown }
  submitted?: Omit<OpenMatter, 'id'>
}

const matterIn = (id: string, { unsaved, submitted }: Form = {}): OpenMatter | [] =>
  submitted ? { ...submitted, id, what: `${submitted.what}${unsaved?.sent ? '可能' : ''}未提交` } : []

/** Forms that were submitted and never saved: their app ended first, or the server gave no answer. */
export function openForms() {
  const keys = deviceStorage.keys().filter((id) => id.startsWith('form-'))
  const teams = Object.entries(storage.get('create-team') ?? {})
  return [
    ...keys.flatMap((id) => matterIn(id, parseJson<Form>(deviceStorage.get(id)))),
    ...teams.flatMap(([id, { submitted }]) => matterIn(`team-${id}`, { submitted, unsaved: { sent: true } })),
  ]
}
