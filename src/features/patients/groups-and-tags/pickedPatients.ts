import { write } from '@/common/server/write'
import type { Screen } from '@/composables/useScreen'
import { usePatientsStore } from '@/store/patients'
import { linkTo } from '@/urls/links'
import type { GroupQuery, GroupType, PatientGroupsChange } from './api'

const groupOperationOf = (type?: string) => (type === 'add' ? 'Add' : 'Remove')

/**
 * The part of a query for groups or tags that names the patients chosen in a picker, and says whether the groups or
 * tags will be added to them or removed.
 */
export function pickedPatientsQuery(groupType: GroupType, type?: string): GroupQuery {
  const teamPatientList = usePatientsStore().teamPatientList.map(({ patientGroupIds, id }) => ({
    patientGroupIds,
    id,
  }))
  return teamPatientList.length
    ? { teamPatientList, groupType, groupOperateType: groupOperationOf(type) }
    : {}
}

export const forgetPickedPatients = () => usePatientsStore().setTeamPatientList([])

/** Puts patients into the groups that were added to a choice, and takes them out of those that were removed. */
export async function changeGroups(
  patients: Pick<PatientGroupsChange, 'teamId' | 'teamPatientIds'>,
  before: string[],
  chosen: string[],
) {
  const changes = {
    Add: chosen.filter((id) => !before.includes(id)),
    Remove: before.filter((id) => !chosen.includes(id)),
  }
  for (const groupOperateType of ['Add', 'Remove'] as const) {
    const patientGroupIds = changes[groupOperateType]
    if (!patientGroupIds.length) continue
    const change = { groupType: 'Cate', ...patients, patientGroupIds, groupOperateType } as const
    if (!(await write('/team/patient/group-update', change)).success) return false
  }
  return true
}

export const toPatientsTab = (screen: Screen) => screen.switchTab(linkTo('pages/patient/list'))
