import { request } from '@/common/httpClient'
import { readMetaData } from '@/common/metaData'
import { useLoader } from '@/composables/useLoader'
import { onPageReturn } from '@/runtime/page'

/** How MDT consultations meet; read whenever the page shows. */
export function useMdtConfig() {
  const config = useLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  onPageReturn(config.reload)
  return config
}

/** The kinds of team that the doctor has created. It waits for the first `reload`. */
export const useCreatedTeamTypes = () =>
  useLoader(
    async () => {
      const query = { teamFromType: 'create', sort: 'isDefault' } as const
      const reply = await request('/team/list', { page: 1, size: 999, query })
      return reply.success ? (reply.list ?? []).flatMap(({ teamType }) => teamType ?? []) : undefined
    },
    { immediate: false },
  )
