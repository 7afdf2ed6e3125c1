import { parseJson } from '@/common/json'
import { deviceStorage } from '@/platform/storage'
import type { OpenMatter } from './openMatters'

/** Forms that were submitted and never saved: their app ended first, or the server gave no answer. */
export const openForms = (): OpenMatter[] =>
  deviceStorage.keys().flatMap((id) => {
    const { submitted } = parseJson<{ submitted?: Omit<OpenMatter, 'id'> }>(deviceStorage.get(id)) ?? {}
    return id.startsWith('form-') && submitted ? [{ ...submitted, id }] : []
  })
