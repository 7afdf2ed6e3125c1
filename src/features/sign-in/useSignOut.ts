import { getUserId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { logout } from '@/store/user'

/** Gives the function that asks, and then signs out. */
export function useSignOut() {
  const screen = useScreen()
  return useSubmit(async () => {
    const unsent = storage.get('outbox')?.filter(({ userId }) => userId === getUserId()).length
    const loss = unsent ? `有${unsent}条聊天消息还未确认送达，退出后会被删除。` : ''
    if (!(await screen.ask({ title: '提示', content: `${loss}确认要退出登录吗？` }))) return
    if ((await logout())?.success) screen.tellDone('登出成功')
  })
}
