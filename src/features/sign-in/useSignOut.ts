import { hasStoredDraft } from '@/common/edits/storedForms'
import { listUnsentForms } from '@/common/edits/unsentForms'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { hasUnsavedEdits } from '@/runtime/navigation'
import { logout } from '@/store/user'

/**
 * The text that names what a sign-out would delete: what the user takes for sent or saved, unsaved edits on the pages
 * below, and drafts that wait for the next visit to their page.
 */
function lossText() {
  const messages = storage.get('outbox')?.filter(({ userId }) => userId === getUserId()).length
  const forms = listUnsentForms().length
  const losses = [
    messages && `${messages}条聊天消息还未确认送达`,
    forms && `${forms}份填写的内容还未确认提交成功`,
    (hasUnsavedEdits() || hasStoredDraft()) && '填写的内容尚未保存',
  ]
  const text = losses.filter(Boolean).join('，')
  return text && `有${text}，退出后会被删除。`
}

/** Gives the function that asks, and then signs out. */
export function useSignOut() {
  const screen = useScreen()
  return useSubmit(async () => {
    if (!(await screen.ask({ title: '提示', content: `${lossText()}确认要退出登录吗？` }))) return
    if ((await logout())?.success) screen.tellDone('登出成功')
  })
}
