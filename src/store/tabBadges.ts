import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { latestOnly } from '@/common/latest'
import type { Call } from '@/common/server/endpoints'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import type { TeamStats } from '@/common/team'
import { setBadgeNumber } from '@/platform/push'
import { useStore } from './central'

declare module '@/common/server/endpoints' {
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
export const useTabBadges = defineStore('tabSignals', () => {
  const store = useStore()
  /** The number of unread messages, from chats and from the system. */
  const unReadCount = ref(0)
  /** How many things wait for the doctor in all teams, once that is known. */
  const stats = shallowRef<TeamStats>()
  const patientNum = computed(() => (stats.value?.patientApplyCount ?? 0) + (stats.value?.transferApply ?? 0))
  const showHpoct = ref(false)

  /** How often the unread count was asked for, and which of these replies shows. */
  let asked = 0
  let shown = 0
  const beginStats = latestOnly()
  const beginReception = latestOnly()

  async function getUnRead() {
    const turn = ++asked
    const patientMsgUnRead = store.imListRangeConfig.imRange === UNREAD_FROM_PATIENTS || undefined
    const body = { allTeam: store.allTeam, patientMsgUnRead }
    const reply = await request('/im/get-unread', body, QUIET).catch(ignoreNetworkError)
    // The unread count is shown as each reply comes, but never an older one after a newer one.
    if (!reply?.success || turn < shown) return
    shown = turn
    unReadCount.value = (reply.unReadTotal ?? 0) + (reply.unReadMessageTotal ?? 0)
    setBadgeNumber(unReadCount.value)
  }

  async function getStats() {
    const isLatest = beginStats()
    const reply = await request('/team/stats', { teamId: '' }, QUIET).catch(ignoreNetworkError)
    if (reply && isLatest()) stats.value = reply.success ? reply : undefined
  }

  async function getReception() {
    const isLatest = beginReception()
    const user = await request('/user/current-get', {}, QUIET).catch(ignoreNetworkError)
    if (user?.success && isLatest()) showHpoct.value = user.data?.userReception?.showHpoct ?? false
  }

  // Empties the badges when another doctor signs in, who must not see the last one's.
  watch(
    () => store.userId,
    () => {
      unReadCount.value = 0
      stats.value = undefined
      showHpoct.value = false
    },
    { flush: 'sync' },
  )

  watch(
    () => store.user,
    (user) => user || setBadgeNumber(0),
    { flush: 'sync' },
  )

  return { unReadCount, stats, patientNum, showHpoct, getUnRead, getStats, getReception }
})
