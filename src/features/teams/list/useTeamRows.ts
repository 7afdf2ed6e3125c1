import type { Ref } from 'vue'
import { useReply } from '@/composables/useLoader'
import type { TeamTab } from './sections'

/** Loads all teams of one tab of the team list, on `reload` or when the tab changes. */
export const useTeamRows = (tab: Ref<TeamTab>) =>
  useReply(
    '/team/list',
    () => ({ page: 1, size: 999, query: { teamFromType: tab.value, sort: 'isDefault' } }),
    { immediate: false },
  )
