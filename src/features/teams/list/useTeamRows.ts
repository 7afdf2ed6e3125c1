import { type Ref } from 'vue'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import type { TeamTab } from './sections'

/** All teams of a tab. Nothing is loaded until the first `reload` or a change of tab. */
export function useTeamRows(tab: Ref<TeamTab>) {
  return useLoader(
    async () => {
      const query = { teamFromType: tab.value, sort: 'isDefault' } as const
      return rowsOf(await request('/team/list', { page: 1, size: 999, query }))
    },
    { immediate: false, query: () => tab.value },
  )
}
