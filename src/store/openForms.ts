import { parseJson } from '@/common/json'
import { deviceStorage } from '@/platform/storage'
import type { OpenMatter } from './openMatters'

interface Form {
  unsaved?: { sent?: unknown }
  submitted?: Omit<OpenMatter, 'id'>
}

/** Forms that were submitted and never saved: their app ended first, or the server gave no answer. */
export const openForms = (): OpenMatter[] =>
  deviceStorage
    .keys()
    .filter((id) => id.startsWith('form-'))
    .flatMap((id) => {
      const { unsaved, submitted } = parseJson<Form>(deviceStorage.get(id)) ?? {}
      if (!submitted) return []
      return { ...submitted, id, what: `${submitted.what}${unsaved?.sent ? '可能' : ''}未提交` }
    })
