import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { Call } from '@/common/endpoints'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { latestOnly } from '@/common/latest'
import type { TeamStats } from '@/common/team'
import { setBadgeNumber } from '@/platform/push'
import { useStore } from './central'

declare module '@/common/endpoints' {
  interface Endpoints {
    '/im/get-unread': Call<
      { allTeam: boolean; patientMsgUnRead?: true },
      { unReadTotal?: number; unReadMessageTotal?: number }
    >
  }
}

const UNREAD_FROM_PATIENTS = 2
const QUIET = { showError: false }

/** The badge and the dots of the tab bar. A screen that changes what they count calls `getUnRead` or `getStats`. */
export const useTabSignals = defineStore('tabSignals', () => {
  const store = useStore()
  /** Unread chat and system messages together. */
  const unReadCount = ref(0)
  /** The figures over all the doctor's teams, once they are known. */
  const stats = shallowRef<TeamStats>()
  const patientNum = computed(() => (stats.value?.patientApplyCount ?? 0) + (stats.value?.transferApply ?? 0))
  const showHpoct = ref(false)

  const beginUnRead = latestOnly()
  const beginStats = latestOnly()

  async function getUnRead() {
    const isLatest = beginUnRead()
    const patientMsgUnRead = store.imListRangeConfig.imRange === UNREAD_FROM_PATIENTS || undefined
    const body = { allTeam: store.allTeam, patientMsgUnRead }
    const reply = await request('/im/get-unread', body, QUIET).catch(ignoreNetworkError)
    if (!reply?.success || !isLatest()) return
    unReadCount.value = (reply.unReadTotal ?? 0) + (reply.unReadMessageTotal ?? 0)
    setBadgeNumber(unReadCount.value)

    const user = await request('/user/current-get', {}).catch(ignoreNetworkError)
    if (user?.success && isLatest()) showHpoct.value = user.data?.userReception?.showHpoct ?? false
  }

  async function getStats() {
    const isLatest = beginStats()
    const reply = await request('/team/stats', { teamId: '' }, QUIET).catch(ignoreNetworkError)
    if (reply && isLatest()) stats.value = reply.success ? reply : undefined
  }

  // The next doctor on this phone sees nothing of the last one's, not even from a late reply.
  watch(
    () => store.userId,
    () => {
      beginUnRead()
      beginStats()
      unReadCount.value = 0
      stats.value = undefined
      showHpoct.value = false
    },
    { flush: 'sync' },
  )

  return { unReadCount, stats, patientNum, showHpoct, getUnRead, getStats }
})
