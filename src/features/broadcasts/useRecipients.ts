import { computed, onScopeDispose, reactive, shallowRef } from 'vue'
import { storage } from '@/common/storage'
import { useHandOver } from '@/composables/useHandOver'
import type { TeamPatient } from '@/features/patients/api'
import { linkTo } from '@/urls/links'
import { forgetRecipients } from './draft'

/** Whom a batch message goes to: at first those of its draft. A reload of the page finds them again. */
export function useRecipients(teamPermissionList?: string, saved: TeamPatient[] = []) {
  const rows = shallowRef(storage.get('selectPatientList') ?? saved)

  const pick = useHandOver('selectPatientList', (chosen: TeamPatient[]) => {
    rows.value = chosen
    storage.set('selectPatientList', chosen)
  })
  onScopeDispose(forgetRecipients)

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
