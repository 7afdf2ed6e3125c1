import { hasStoredDraft } from '@/common/edits/storedForms'
import { listUnsentForms } from '@/common/edits/unsentForms'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { hasUnsavedEdits } from '@/runtime/navigation'

/**
 * Names the forms and texts that a sign-out deletes, and another user's sign-in too: what the user takes for saved,
 * unsaved edits on the pages below, and drafts that wait for the next visit to their page.
 */
export function unsavedText() {
  const forms = listUnsentForms().length
  const losses = [
    forms && `${forms}份填写的内容还未确认提交成功`,
    (hasUnsavedEdits() || hasStoredDraft()) && '填写的内容尚未保存',
  ]
  return losses.filter(Boolean).join('，')
}

/** Names all that a sign-out deletes. Unsent messages are deleted only by their own doctor's sign-out. */
export function lossText() {
  const messages = storage.get('outbox')?.filter(({ userId }) => userId === getUserId()).length
  return [messages && `${messages}条聊天消息还未确认送达`, unsavedText()].filter(Boolean).join('，')
}
