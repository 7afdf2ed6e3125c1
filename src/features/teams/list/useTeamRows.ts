import { type Ref } from 'vue'
import { useReply } from '@/composables/useLoader'
import type { TeamTab } from './sections'

/** All teams of a tab. Nothing is loaded until the first `reload` or a change of tab. */
export const useTeamRows = (tab: Ref<TeamTab>) =>
  useReply(
    '/team/list',
    () => ({ page: 1, size: 999, query: { teamFromType: tab.value, sort: 'isDefault' } }),
    { immediate: false },
  )
