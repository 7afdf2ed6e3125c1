import { request, type RequestOptions } from '@/common/httpClient'
import type { TeamQuery } from '@/common/team'
import { useLoader } from '@/composables/useLoader'

/** The doctor's care groups that can take patients. Nothing loads before the first `reload`. */
export const useCareGroups = (filter: () => TeamQuery = () => ({}), options?: RequestOptions) =>
  useLoader(
    async () => {
      const query: TeamQuery = { teamFromType: 'all', teamTypes: ['PatientManager'], ...filter() }
      const reply = await request('/team/list', { page: 1, size: 100, query }, options)
      return reply.success ? (reply.list ?? []) : undefined
    },
    { immediate: false },
  )
