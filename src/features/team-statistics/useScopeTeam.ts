import { ref } from 'vue'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { useTeamFilter } from '@/features/teams/useTeamFilter'
import { useStore } from '@/store/central'

/**
 * The team that a statistic is about, null for all of them. Nothing is to be shown before `scope` has come: until the
 * doctor has chosen, the default team stands in, and that may have yet to load.
 */
export function useScopeTeam() {
  const teamId = ref(useTeam().id || null)
  const { getTeamList } = useTeamFilter({ isCache: true })
  const scope = useLoader(async () => {
    const { teamId: chosen } = useStore()
    if (teamId.value || chosen !== undefined) return true
    if (!(await getTeamList())) return undefined
    teamId.value = useStore().teamId || null
    return true
  })
  return { teamId, scope }
}
