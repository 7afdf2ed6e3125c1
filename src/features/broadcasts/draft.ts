import { storage } from '@/common/storage'
import { emptyAnswer, isBlank, type Answer } from '@/features/answers/answer'
import type { SavedText } from './api'

type DraftKey = 'batchText' | 'notice'

/** The text and pictures that were saved on the last visit, else an empty answer. */
export function savedAnswer(key: DraftKey): Answer {
  const { value = '', picList = [] } = storage.get(key) ?? {}
  return { ...emptyAnswer(), content: value, picList }
}

/** What there is to save of an answer, if anything. */
export const draftOf = (answer: Answer): SavedText | undefined =>
  isBlank(answer) ? undefined : { value: answer.content, picList: answer.picList }

/** Drops the draft once its text was sent, but none that a later visit has saved meanwhile. */
export function dropDraft(key: DraftKey, ...drafts: (SavedText | undefined)[]) {
  const saved = JSON.stringify(storage.get(key))
  if (drafts.some((draft) => JSON.stringify(draft) === saved)) storage.remove(key)
}

export function forgetPicks() {
  for (const key of ['patientEducation', 'scale', 'questionnaire'] as const)
    storage.remove(key, `${key}_mass`)
}

export const forgetRecipients = () => storage.remove('selectPatientList', 'selectAll', 'isSelectAll')
