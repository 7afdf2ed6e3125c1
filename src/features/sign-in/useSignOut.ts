import { useSubmit } from '@/composables/useSubmit'
import { showModal } from '@/runtime/dialog'
import { msg } from '@/runtime/toast'
import { logout } from '@/store/user'

/** Gives the function that asks, and then signs out. */
export const useSignOut = () =>
  useSubmit(async () => {
    if (!(await showModal({ title: '提示', content: '确认要退出登录吗？' }))) return
    if ((await logout())?.success) msg('登出成功')
  })
