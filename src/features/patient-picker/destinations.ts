import { hasId } from '@/common/lists'
import { storage } from '@/common/storage'
import type { Screen } from '@/composables/useScreen'
import { usePatientsStore } from '@/store/patients'
import { linkTo } from '@/urls/links'
import type { TeamPatient } from '@/features/patients/api'
import type { Handler } from '@/features/patients/picker/modes'

type Action = (screen: Screen, rows: TeamPatient[], button: number) => unknown

const handBackRows: Action = (screen, rows) => screen.handBack('selectPatientList', rows)

/** Where each mode takes the chosen rows. Issuing a plan is the page's own matter. */
export const DESTINATIONS: Partial<Record<Handler, Action>> = {
  group(screen, rows, button) {
    usePatientsStore().setTeamPatientList(rows)
    const route = button ? 'pages/patient/manage/tag/tag' : 'pages/patient/manage/group/group'
    return screen.open(linkTo(route, { source: 'select', type: 'add' }))
  },
  warning(screen, rows) {
    const applied = storage.get('applyPatients') ?? []
    return screen.handBack('applyPatients', [...applied, ...rows.filter(({ id }) => !hasId(applied, id))])
  },
  team(screen, rows) {
    storage.set('teamPatients', JSON.stringify(rows))
    const nowTeamId = rows[0]?.teamId
    return screen.open(linkTo('pages/patient/manage/team/select-team-or-doctor', { nowTeamId }))
  },
  teampatientadd: handBackRows,
  batch: handBackRows,
}
