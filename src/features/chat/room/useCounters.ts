import { computed, reactive } from 'vue'
import { request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader, useReply } from '@/composables/useLoader'
import type { ImMessage } from '../api'
import { LIVE, QUIET, type Room } from './useRoom'

/**
 * The numbers that the input bar shows: the patient's open warnings about lab values, and the symptom reports without a
 * reply.
 */
export function useCounters(room: Room) {
  const { teamId, patientId } = room
  const warnings = useLoader(async () => {
    if (!room.patientChat) return 0
    const query = { patientId, earlyWarningRecordStatus: 'Init', teamId } as const
    const reply = await request('/earlyWarningRecord/list4Sort', { page: 1, size: 1, query }, QUIET)
    // The server may leave out the total if there are no warnings. If the list has a row, a missing total means that
    // the number is unknown, not 0.
    return reply.success ? reply.total.total || (reply.list.length ? undefined : 0) : undefined
  })
  const feedback = useLoader(async () => {
    if (!room.patientChat) return 0
    const body = { patientId, formType: 'Scale', reply: false, teamId } as const
    const reply = await request('/form/record/count', body, QUIET)
    return reply.success ? (reply.count ?? 0) : undefined
  })
  const user = useReply('/user/current-get', () => ({}), QUIET)
  const all = [warnings, feedback, user]

  async function retry() {
    for (const loader of all) if (loader.failed) void loader.reload()
  }

  useAutoRefresh(() => all.forEach((loader) => void loader.reload()))
  useAutoRefresh(retry, LIVE)

  return reactive({
    /** The number of open warnings about lab values; false until known. */
    warningCount: computed(() => warnings.data),
    /** The number of the patient's symptom reports without a reply; false until known. */
    feedbackCount: computed(() => feedback.data),
    failed: computed(() => warnings.failed || feedback.failed),
    retry,
    user,
    hear({ msgType }: ImMessage) {
      if (msgType === 'IndicatorsEarlyWarning') void warnings.reload()
      if (msgType === 'Scale') void feedback.reload()
    },
  })
}
