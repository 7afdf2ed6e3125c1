import { distinctColleagueName } from '@/common/namesakes'
import { request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import type { Member } from '../input/compose'

/** The other members of a team, whom a message can mention; undefined if they did not load. */
export async function loadColleagues(teamId: string): Promise<Member[] | undefined> {
  const body = { page: 1, size: 100, query: { teamId }, sort: { name: 'ASC' } } as const
  const reply = await request('/team/user/list', body, { showError: false })
  if (!reply.success) return undefined
  const members = reply.list.map(({ userId, physicianModel = {} }) => ({ userId, ...physicianModel }))
  return members.flatMap((member) => {
    const { userId, name = '' } = member
    return userId && userId !== getUserId()
      ? { value: userId, name, label: distinctColleagueName(member, members) }
      : []
  })
}
