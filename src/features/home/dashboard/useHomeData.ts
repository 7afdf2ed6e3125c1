import { request } from '@/common/server/httpClient'
import { useLoader, useReply, type Loader } from '@/composables/useLoader'
import type { Banner } from '../api'

const LATER = { immediate: false }
const QUIET = { showError: false }
const MOST_BANNERS = 5

/** The data of the home page. Each part loads separately, and keeps its old data if a reload fails. */
export function useHomeData() {
  const shortcuts = useLoader(async () => {
    const reply = await request('/shortcut/list', {
      page: 1,
      size: 20,
      query: { channel: 'APP', status: 'Enable' },
      sort: { sort: 'DESC', updateTime: 'DESC' },
    })
    return reply.success ? (reply.list ?? []).sort((a, b) => (b.sort ?? 0) - (a.sort ?? 0)) : undefined
  }, LATER)

  const banners: Loader<Banner[]> = useLoader(async () => {
    const reply = await request('/page-module/get', { code: 'HomeSlide', pageModuleType: 'Slide' })
    if (!reply.success) return undefined
    // A reply without `data` says nothing about the banners, so those on the screen stay.
    return reply.data ? (reply.data.dataList?.[0] ?? []).slice(0, MOST_BANNERS) : banners.data || []
  }, LATER)

  // The number of the doctor's teams. The chosen team does not tell, since it is also empty for "all teams".
  const teamCount = useLoader(async () => {
    const reply = await request(
      '/team/list',
      { page: 1, size: 50, query: { teamFromType: 'all', teamTypes: ['PatientManager'], showAll: true } },
      QUIET,
    )
    return reply.success ? (reply.list?.length ?? 0) : undefined
  }, LATER)

  return {
    shortcuts,
    banners,
    teamCount,
    backlog: useReply('/app/home/backlog', () => ({}), { ...LATER, ...QUIET, none: {} }),
    meetingCount: useReply('/discuss-meeting/meetingCount', () => ({}), LATER),
    orderCounts: useReply('/trade/mdt/count', () => ({}), LATER),
  }
}
