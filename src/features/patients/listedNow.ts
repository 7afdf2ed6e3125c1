import { joined, rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import type { TeamPatient, TeamPatientQuery } from './api'

/** The server may give no more rows in a page. */
const LARGEST_PAGE = 50

/** Those of the memberships `ids` that the server lists by now; undefined if it doesn't say. */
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
