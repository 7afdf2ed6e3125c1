import { rowsOf } from '@/common/lists'
import { request, type RequestOptions } from '@/common/server/httpClient'
import type { SupervisorSetting } from '@/features/teams/supervisors'

/**
 * Who supervises the patient of a chat; undefined after a failure. The server gives only their names. If two have the
 * same name, the list of the team's members adds what distinguishes them.
 */
export async function loadSupervisorSetting(
  imChatroomId: string,
  teamId: string,
  options?: RequestOptions,
): Promise<SupervisorSetting | undefined> {
  const reply = await request('/im/supervisorSetting/get', { imChatroomId }, options)
  if (!reply.success) return undefined
  const { supervisorUserList: doctors = [], ...setting } = reply.data ?? {}
  const names = new Set(doctors.map(({ name }) => name))
  const body = { page: 1, size: 100, query: { teamId } }
  const members = names.size < doctors.length && rowsOf(await request('/team/user/list', body, options))
  const known = (id?: string) => (members || []).find(({ userId }) => userId === id)?.physicianModel
  return {
    ...setting,
    supervisorUserList: doctors.map((doctor) => ({ ...known(doctor.userId), ...doctor })),
  }
}
