import { until } from '@vueuse/core'
import { write } from '@/common/server/write'
import type { PlatformRole } from '@/common/user'
import { usePage } from '@/runtime/page'
import { useStore } from '@/store/central'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'

/**
 * Switches the user to another platform, such as from the doctors' to the data managers': opens one of its pages and
 * closes all others. Resolves with whether that page has opened.
 */
export function usePlatformRoleSwitch() {
  const page = usePage()
  const screen = useScreen()
  const store = useStore()

  return useSubmit(async (platform: PlatformRole, address: string) => {
    if (!(await write('/user/changePlatformRole', { platformRole: platform })).success) return false
    // The server has switched the platform. The app follows once this page is on top, for example when the doctor is
    // back from another tab.
    await until(() => page.place).toBe('top')
    store.SET_USER_PLATFORM({ ...store.userPlatform, platform })
    return screen.relaunch(address)
  })
}
