import { request } from '@/common/httpClient'
import type { Screen } from '@/composables/useScreen'
import { usePatientsStore } from '@/store/patients'
import { linkTo } from '@/urls/links'
import type { GroupQuery, GroupType, GroupUpdate } from '../catalogue/api'

export const operationOf = (type?: string) => (type === 'add' ? 'Add' : 'Remove')

/** Tells the list of groups or tags which patients a picker has chosen, and what for. */
export function pickedPatientsQuery(groupType: GroupType, type?: string): GroupQuery {
  const teamPatientList = usePatientsStore().teamPatientList.map(({ patientGroupIds, id }) => ({
    patientGroupIds,
    id,
  }))
  return teamPatientList.length ? { teamPatientList, groupType, groupOperateType: operationOf(type) } : {}
}

export const forgetPickedPatients = () => usePatientsStore().setTeamPatientList([])

export const setGroups = (update: Omit<GroupUpdate, 'groupType'>) =>
  request('/team/patient/group-update', { groupType: 'Cate', ...update })

export const toPatientsTab = (screen: Screen) => screen.switchTab(linkTo('pages/patient/list'))
