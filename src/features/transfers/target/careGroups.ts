import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import type { TeamQuery } from '@/common/team'
import { useLoader } from '@/composables/useLoader'

/** The doctor's care groups that can take patients. Nothing loads before the first `reload`. */
export const useCareGroups = (filter: () => TeamQuery = () => ({})) =>
  useLoader(
    async () => {
      const query: TeamQuery = { teamFromType: 'all', teamTypes: ['PatientManager'], ...filter() }
      return rowsOf(await request('/team/list', { page: 1, size: 100, query }))
    },
    { immediate: false },
  )
