import { storedDraft } from '@/common/drafts'
import { emptyAnswer, isBlank, type Answer } from '@/features/answers/answer'
import type { SavedText } from './api'

/** The text and pictures that were saved on the last visit, else an empty answer. */
export function savedAnswer(key: 'batchText' | 'notice'): Answer {
  const { value = '', picList = [] } = storedDraft(key) ?? {}
  return { ...emptyAnswer(), content: value, picList }
}

/** What there is to save of an answer, if anything. */
export const draftOf = (answer: Answer): SavedText | undefined =>
  isBlank(answer) ? undefined : { value: answer.content, picList: answer.picList }
