import { reactive, ref, shallowRef } from 'vue'
import { request } from '@/common/server/httpClient'
import { useSubmit } from '@/composables/useSubmit'
import type { CheckTarget } from '../api'

/** Asks which patients a follow-up package holds back, and goes on with the others. Draw it with `BlockedNotice`. */
export function useTransferCheck(fromTeamId?: string) {
  const isNoticeOpen = ref(false)
  /**
   * The names of the patients who can't be transferred. `goOn` continues with the others, and is missing if there are
   * none.
   */
  const blocked = shallowRef<{ names: string; goOn?: () => unknown }>()

  const run = useSubmit(
    async (target: CheckTarget, patientIds: string[], handOver: (freeIds: string[]) => unknown) => {
      const body = { ...target, patientIds, fromTeamId }
      const reply = await request('/team/patient/checkPatientTransfer', body, { showLoading: true })
      if (!reply.success) return
      const { list = [] } = reply
      if (!list.length) return handOver(patientIds)

      const freeIds = patientIds.filter((id) => !list.some(({ patientId }) => patientId === id))
      blocked.value = {
        names: list.map(({ patientName }) => patientName).join('、'),
        goOn: freeIds.length ? () => handOver(freeIds) : undefined,
      }
      isNoticeOpen.value = true
    },
  )

  return reactive({ isNoticeOpen, blocked, run })
}
