import { storage } from '@/common/storage'
import { emptyAnswer, type Answer } from '@/features/answers/answer'

export type DraftKey = 'batchText' | 'notice'

/** The text and pictures that were saved on the last visit, else an empty answer. */
export function savedAnswer(key: DraftKey): Answer {
  const { value = '', picList = [] } = storage.get(key) ?? {}
  return { ...emptyAnswer(), content: value, picList }
}
