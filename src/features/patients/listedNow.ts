import { joined, rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import type { TeamPatient, TeamPatientQuery } from './api'

/** How many rows to request at most in one page. If asked for more, the server may return fewer. */
const LARGEST_PAGE = 50

/** Asks the server which memberships out of `ids` match the query now. Undefined if a request fails. */
export async function listedNow(ids: string[], query: TeamPatientQuery): Promise<TeamPatient[] | undefined> {
  const parts = ids.flatMap((_, at) => (at % LARGEST_PAGE ? [] : [ids.slice(at, at + LARGEST_PAGE)]))
  const replies = await Promise.all(
    parts.map((teamPatientIds) =>
      request('/team/patient/list', {
        page: 1,
        size: teamPatientIds.length,
        query: { ...query, teamPatientIds },
      }),
    ),
  )
  return joined(replies.map(rowsOf))
}
