import { computed, onScopeDispose, reactive, shallowRef } from 'vue'
import { request } from '@/common/httpClient'
import { storage } from '@/common/storage'
import { usePaging } from '@/composables/usePagedList'
import { useScreen } from '@/composables/useScreen'
import type { WholeQuery } from '@/features/patients/api'
import { onPageShow } from '@/runtime/page'
import { linkTo } from '@/urls/links'
import { forgetRecipients } from './draft'

/** Whom a batch message goes to: the rows ticked in the picker, or everyone whom its query finds. */
export function useRecipients(teamPermissionList?: string) {
  const screen = useScreen()
  const whole = shallowRef<WholeQuery>()

  const list = usePaging(
    () => whole.value ?? 'picked',
    async (query, page, size) =>
      query !== 'picked'
        ? request('/team/patient/list', { ...query, page, size })
        : { success: true, list: storage.get('selectPatientList') },
    { size: 50, immediate: false },
  )

  function takeChoice() {
    const chosen = storage.get('selectAll')
    if (chosen && list.reply && JSON.stringify(chosen) === JSON.stringify(whole.value)) return
    whole.value = chosen
    return list.reload()
  }

  function choose() {
    storage.set('batchPatientList', list.rows)
    if (whole.value) storage.set('isSelectAll', true)
    return screen.open(
      linkTo('pages/patient/warning/patients_select', { handler: 'batch', teamPermissionList }),
    )
  }

  function forget() {
    forgetRecipients()
    storage.set('batchPatientList', [])
    return takeChoice()
  }

  /** The recipients as the send names them. */
  const fields = computed(() => ({
    imMessageBatchList: list.rows.map(({ teamId, patientId }) => ({ teamId, patientId })),
    isCheckAll: !!whole.value,
    total: whole.value?.total,
    query: whole.value?.query,
  }))

  onPageShow(takeChoice)
  onScopeDispose(forgetRecipients)
  return reactive({ list, fields, choose, forget })
}
