import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { refreshUser } from '@/store/user'

/** What the doctor has set up so far: the user record, and the kinds of team that the doctor has created. */
export type DoctorSetup = NonNullable<Awaited<ReturnType<typeof readDoctorSetup>>>

async function readDoctorSetup() {
  const query = { teamFromType: 'create', sort: 'isDefault' } as const
  const [user, teams] = await Promise.all([
    refreshUser(),
    request('/team/list', { page: 1, size: 999, query }),
  ])
  if (!user.success || !user.data || !teams.success) return undefined
  return { user: user.data, created: teams.list.flatMap(({ teamType }) => teamType ?? []) }
}

/** Loads the doctor's setup at each `reload`. An empty list of orders says what is still to be set up. */
export const useDoctorSetup = () => useLoader(readDoctorSetup, { immediate: false })
