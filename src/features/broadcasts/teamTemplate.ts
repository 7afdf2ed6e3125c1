import { request } from '@/common/httpClient'
import type { Answer } from '@/features/answers/answer'

const NEWEST = { createTime: 'DESC' } as const
const QUIET = { showError: false }

/** Keeps a text for the team. After a lost reply it shows among the newest templates whether it is there. */
export function addTeamTemplate(teamId: string, { content, picList }: Answer) {
  const kind = { teamId, templateType: 'Team', contentType: 'Text' } as const
  const extData = { voiceLength: 0, pictureUrl: picList }
  return request(
    '/reply-template/add',
    { model: { ...kind, content, title: '', extData } },
    {
      async hasArrived() {
        const body = { page: 1, size: 20, query: kind, sort: NEWEST }
        const reply = await request('/reply-template/list', body, QUIET)
        return reply.success
          ? reply.list.some(
              (row) =>
                row.content === content &&
                JSON.stringify(row.extData?.pictureUrl ?? []) === JSON.stringify(picList),
            )
          : undefined
      },
    },
  )
}
