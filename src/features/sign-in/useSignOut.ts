import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'
import { logout } from '@/store/user'

/** Gives the function that asks, and then signs out. */
export function useSignOut() {
  const screen = useScreen()
  return useSubmit(async () => {
    if (!(await screen.ask({ title: '提示', content: '确认要退出登录吗？' }))) return
    if ((await logout())?.success) msg('登出成功')
  })
}
