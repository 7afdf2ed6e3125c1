import { computed } from 'vue'
import { NO_PERMISSION } from '@/common/permissions'
import { usePagedList } from '@/composables/usePagedList'
import { useStore } from '@/store/central'
import { noTeamText } from './teamChoice'

/**
 * The text in a team picker that offers only the teams in which the user holds some right, if it is empty: the user has
 * no team at all, or lacks the right.
 */
export function useNoTeamText(isEmpty: () => boolean | undefined) {
  const teams = usePagedList(
    '/team/list',
    () => !!isEmpty() && { teamFromType: 'all' as const, teamTypes: ['PatientManager' as const] },
    { size: 1, showError: false },
  )
  return computed(() => (teams.empty ? noTeamText(useStore().userInfo) : NO_PERMISSION))
}
