import { create } from '@/common/server/create'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { MeetingModel } from '../api'

const QUIET = { showError: false }

/**
 * The meetings with this topic that were not cancelled, with the time and the remark that distinguish the meetings of a
 * series.
 */
async function meetingsOn(meetingTopic: string) {
  const query = { args: meetingTopic, meetingState: 'All' } as const
  const body = { page: 1, size: 5, query, sort: { inviteTime: 'desc' } } as const
  const reply = await request('/discuss-meeting/page', body, QUIET)
  if (!reply.success) return undefined
  const standing = reply.list.filter(({ meetingState }) => meetingState !== 'Canceled')
  const replies = await Promise.all(standing.map(({ id }) => request('/discuss-meeting/get', { id }, QUIET)))
  return standing.flatMap(({ id }, at) => {
    const found = replies[at]
    if (!found?.success || !found.data) return []
    const { meetingTopic, startTime = '', remark } = found.data
    return { id, meetingTopic, startTime: startTime.slice(0, 16), remark }
  })
}

export const addMeeting = (model: MeetingModel) =>
  create(
    '/discuss-meeting/add',
    { model },
    {
      rows: ({ meetingTopic = '' }) => meetingsOn(meetingTopic),
      isSame: (row, other) => row.meetingTopic === other.meetingTopic && row.startTime === other.startTime,
      async update(id) {
        const stored = await request('/discuss-meeting/get', { id })
        return stored.success
          ? write('/discuss-meeting/update', { model: { ...stored.data, ...model, id } })
          : stored
      },
    },
  )
