import { hasId, idsOf } from '@/common/lists'
import { getTeamId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { handBack } from '@/composables/useHandOver'
import { openPage } from '@/runtime/navigation'
import { usePatientsStore } from '@/store/patients'
import { setGlobalTeamId } from '@/store/team'
import { linkTo } from '@/urls/links'
import type { TeamPatient } from '@/features/patients/api'
import type { Handler } from '@/features/patients/picker/modes'

type Action = (rows: TeamPatient[], button: number) => unknown

const handBackRows: Action = (rows) => handBack('selectPatientList', rows)

/** Where each mode takes the chosen rows. Issuing a plan is the page's own matter. */
export const HAND_ON: Partial<Record<Handler, Action>> = {
  async group(rows, button) {
    // The choosers offer the groups and tags of the current team, which must be these patients' team.
    const teamId = rows[0]?.teamId
    if (teamId && teamId !== getTeamId()) await setGlobalTeamId(teamId)
    if (teamId && teamId !== getTeamId()) return
    usePatientsStore().setTeamPatientList(rows)
    const route = button ? 'pages/patient/manage/tag/tag' : 'pages/patient/manage/group/group'
    await openPage(linkTo(route, { source: 'select', type: 'add' }))
  },
  warning(rows) {
    const applied = storage.get('applyPatients') ?? []
    return handBack('applyPatients', [...applied, ...rows.filter(({ id }) => !hasId(applied, id))])
  },
  team(rows) {
    storage.set('teamPatients', JSON.stringify(rows))
    storage.set('teamPatientIds', JSON.stringify(idsOf(rows)))
    return openPage(linkTo('pages/patient/manage/team/select-team-or-doctor', { nowTeamId: rows[0]?.teamId }))
  },
  teampatientadd: handBackRows,
  batch: handBackRows,
}
