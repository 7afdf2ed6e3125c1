import { computed } from 'vue'
import { useLoader, useReply } from '@/composables/useLoader'
import { onPageShow } from '@/runtime/page'
import { useStore } from '@/store/central'
import { refreshGlobalControlConfig, refreshUser } from '@/store/user'

const LATER = { immediate: false }

/**
 * Loads what both "my" pages show, such as the user's record, each time one of them shows. The whole app gets the new
 * data.
 */
export function useProfile({ inWorkspace = false } = {}) {
  const store = useStore()
  const activity = useReply('/activity/getConfig', () => ({}), { ...LATER, showLoading: true })
  const loadedUser = useLoader(async () => {
    const reply = await refreshUser({ inWorkspace })
    return reply.success ? reply.data : undefined
  }, LATER)
  const lamps = useReply('/activityInvitation/getCount', () => ({}), LATER)

  async function loadActivity() {
    await activity.reload()
    if (!activity.loading)
      store.SETINVITEACTIVE(!activity.failed && !!activity.data && !!activity.data.isShow)
  }

  onPageShow(() =>
    Promise.all([refreshGlobalControlConfig(), loadActivity(), loadedUser.reload(), lamps.reload()]),
  )

  return {
    user: computed(() => store.userInfo),
    loadedUser,
    lamps: computed(() => lamps.data || undefined),
  }
}
