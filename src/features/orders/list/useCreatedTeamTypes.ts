import { request } from '@/common/httpClient'
import { useLooseLoader } from '@/composables/useLooseLoader'

/** The kinds of team that the doctor has created. It waits for the first `reload`. */
export const useCreatedTeamTypes = () =>
  useLooseLoader(
    async () => {
      const query = { teamFromType: 'create', sort: 'isDefault' } as const
      const reply = await request('/team/list', { page: 1, size: 999, query })
      return reply.success ? (reply.list ?? []).flatMap(({ teamType }) => teamType ?? []) : undefined
    },
    { immediate: false },
  )
