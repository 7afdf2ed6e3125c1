import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { logout } from '@/store/user'
import { lossText } from './losses'

/** Gives the function that asks, and then signs out. */
export function useSignOut() {
  const screen = useScreen()
  return useSubmit(async () => {
    const lost = lossText()
    const warning = lost && `有${lost}，退出后会被删除。`
    if (!(await screen.ask({ title: '提示', content: `${warning}确认要退出登录吗？` }))) return
    if ((await logout())?.success) screen.tellDone('登出成功')
  })
}
