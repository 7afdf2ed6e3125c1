import { computed, reactive } from 'vue'
import { request } from '@/common/httpClient'
import { useLooseLoader, useLooseReply } from '@/composables/useLooseLoader'
import { onPageReturn } from '@/runtime/page'
import type { ImMessage } from '../api'
import type { Room } from './useRoom'

/** What the input bar shows beside its controls. */
export function useCounters(room: Room) {
  const { teamId, patientId } = room
  const warnings = useLooseLoader(async () => {
    if (!room.patientChat) return 0
    const query = { patientId, earlyWarningRecordStatus: 'Init', teamId } as const
    const reply = await request('/earlyWarningRecord/list4Sort', { page: 1, size: 1, query })
    return reply.success ? reply.total.total : undefined
  })
  const feedback = useLooseLoader(async () => {
    if (!room.patientChat) return 0
    const body = { patientId, formType: 'Scale', reply: false, teamId } as const
    const reply = await request('/form/record/count', body)
    return reply.success ? reply.count : undefined
  })
  const user = useLooseReply('/user/current-get', () => ({}))

  onPageReturn(() => [warnings, feedback, user].forEach((loader) => loader.reload()))

  return reactive({
    /** Open indicator warnings, and symptom feedback without a reply. */
    warningCount: computed(() => warnings.data ?? 0),
    count: computed(() => feedback.data ?? 0),
    userReception: computed(() => user.data?.userReception ?? {}),
    hear({ msgType }: ImMessage) {
      if (msgType === 'IndicatorsEarlyWarning') void warnings.reload()
      if (msgType === 'Scale') void feedback.reload()
    },
  })
}
