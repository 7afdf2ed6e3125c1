import { ref, shallowRef, watch } from 'vue'
import { patientSearchTextOf } from '@/common/searchText'
import { request } from '@/common/server/httpClient'
import type { Team } from '@/common/team'
import { useLoader } from '@/composables/useLoader'
import { usePagedList } from '@/composables/usePagedList'
import { filterQuery, PATIENT_SORT } from '@/features/patients/listQuery'
import { useStore } from '@/store/central'
import { usePatientListStore } from '@/store/patientList'

async function findTeams() {
  const reply = await request('/team/list', {
    page: 1,
    size: 100,
    query: { teamFromType: 'all', showAll: true, teamTypes: ['DataManage'], filterEnable: false },
  })
  return reply.success ? (reply.list ?? []) : undefined
}

/** The user's data-management team and its patients. */
export function useWorkspacePatients(planId: string) {
  const store = useStore()
  const filter = usePatientListStore()
  // Clears the filter of the doctor's patient list, since these pages have no way to remove it.
  filter.setCleanAll()

  const team = shallowRef<Team>()
  const keyword = ref('')
  /** The number of all patients, whatever the search text. */
  const totalAll = ref<number>()
  const lookup = useLoader(findTeams, { immediate: false })

  const patients = usePagedList(
    '/team/patient/list',
    () =>
      team.value && {
        ...filterQuery(filter, keyword.value),
        teamId: team.value.id,
        patientName: '',
        planId,
      },
    { sort: PATIENT_SORT },
  )
  watch(
    () => patients.reply,
    (reply) => void (reply && !keyword.value && (totalAll.value = patients.total)),
  )

  function search(words = keyword.value) {
    keyword.value = patientSearchTextOf(words)
    return patients.reload()
  }

  async function load() {
    const [found] = (await lookup.reload()) || []
    if (!found) return
    team.value = found
    const { id: dataManageTeamId, teamName, teamPermissionEnumList, teamRole } = found
    store.SET_USER_PLATFORM({
      ...store.userPlatform,
      dataManageTeamId,
      teamName,
      teamPermissionEnumList,
      teamRole,
    })
    await patients.refresh()
  }

  return { team, lookup, patients, totalAll, load, search }
}
