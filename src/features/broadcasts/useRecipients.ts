import { computed, reactive, shallowRef } from 'vue'
import { useHandOver } from '@/composables/useHandOver'
import type { TeamPatient } from '@/features/patients/api'
import { linkTo } from '@/urls/links'

/** Whom a batch message goes to: at first those of its draft. */
export function useRecipients(teamPermissionList?: string, saved: TeamPatient[] = []) {
  const rows = shallowRef(saved)
  const pick = useHandOver('selectPatientList', (chosen: TeamPatient[]) => (rows.value = chosen))

  return reactive({
    rows,
    /** They are all of one team. */
    teamId: computed(() => rows.value[0]?.teamId),
    choose: () =>
      pick(
        linkTo('pages/patient/warning/patients_select', { handler: 'batch', teamPermissionList }),
        rows.value,
      ),
  })
}
