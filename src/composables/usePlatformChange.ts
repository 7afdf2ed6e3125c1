import { until } from '@vueuse/core'
import { write } from '@/common/server/httpClient'
import type { PlatformRole } from '@/common/user'
import { usePage } from '@/runtime/page'
import { useStore } from '@/store/central'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'

/** Takes the user to a page of another platform, and leaves all others. Resolves with whether it has opened. */
export function usePlatformChange() {
  const page = usePage()
  const screen = useScreen()
  const store = useStore()

  return useSubmit(async (platform: PlatformRole, address: string) => {
    const reply = await write('/user/changePlatformRole', { platformRole: platform })
    if (!reply.success) return false
    // The server has switched: this page follows as soon as it shows, also back from another tab.
    await until(() => page.place).toBe('top')
    store.SET_USER_PLATFORM({ ...store.userPlatform, platform })
    return screen.relaunch(address)
  })
}
