import { hasId } from '@/common/lists'
import { storage } from '@/common/storage'
import type { Screen } from '@/composables/useScreen'
import type { TeamPatient } from '@/features/patients/api'
import type { ModeName } from '@/features/patients/picker/modes'
import type { PickerInput } from '@/features/patients/picker/usePicker'
import { usePatientsStore } from '@/store/patients'
import { linkTo } from '@/urls/links'

interface Purpose {
  /** The patients whom the opening page has stored for the picker, and how many it can take. */
  given?: () => Pick<PickerInput, 'ticked' | 'excludedIds' | 'limit'>
  /** Passes the chosen patients on to the next page. For plans, the picker's page itself does so. */
  deliver?: (screen: Screen, rows: TeamPatient[], button: number) => unknown
}

/** The patients of an earlier choice. They start ticked, and the new choice replaces the old one. */
const tickedBefore = () => storage.get('selectPatientList')
const returnPick: Purpose['deliver'] = (screen, rows) => screen.returnPick('selectPatientList', rows)

export const PICKER_PURPOSES: Record<ModeName, Purpose> = {
  plan: {},
  search: {},
  batch: { given: () => ({ ticked: tickedBefore(), limit: 200 }), deliver: returnPick },
  teampatientadd: {
    given: () => ({
      ticked: tickedBefore(),
      excludedIds: storage.get('selectManagePlanPatientList')?.flatMap((row) => row.patientId ?? []),
    }),
    deliver: returnPick,
  },
  warning: {
    given: () => ({ excludedIds: storage.get('excludePatients') }),
    deliver(screen, rows) {
      const applied = storage.get('applyPatients') ?? []
      return screen.returnPick('applyPatients', [...applied, ...rows.filter(({ id }) => !hasId(applied, id))])
    },
  },
  group: {
    deliver(screen, rows, button) {
      usePatientsStore().setTeamPatientList(rows)
      const route = button ? 'pages/patient/manage/tag/tag' : 'pages/patient/manage/group/group'
      return screen.open(linkTo(route, { source: 'select', type: 'add' }))
    },
  },
  team: {
    deliver(screen, rows) {
      storage.set('teamPatients', JSON.stringify(rows))
      const nowTeamId = rows[0]?.teamId
      return screen.open(linkTo('pages/patient/manage/team/select-team-or-doctor', { nowTeamId }))
    },
  },
}
