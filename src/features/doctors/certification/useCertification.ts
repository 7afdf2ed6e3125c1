import { computed, ref, watch } from 'vue'
import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { refreshUser } from '@/store/user'
import type { Identity } from '../api'
import { identityOf } from './certificationForm'
import { formState, hasOpenSubmission, type FormState } from './certificationState'

/**
 * The pages that open the certification form without saying whether to show the approved certification or the latest
 * submission. The user's record then decides.
 */
const UNDECIDED = ['identified', 'message']

async function read(type: string) {
  const reply = await request('/physicianTemp/myCertification', { type })
  return reply.success ? (reply.data?.physician ?? {}) : undefined
}

/** The state of the certification page: the doctor's record, and what may be done with it. */
export function useCertification(openedFrom: string, userType?: Identity) {
  const from = ref(openedFrom)
  const btnStatus = ref<FormState | undefined>(openedFrom === 'identified' ? 'submit' : undefined)

  const record = useLoader(async () => {
    if (UNDECIDED.includes(from.value)) {
      const user = await refreshUser()
      if (!user.success) return undefined
      from.value = hasOpenSubmission(user.data?.physician) ? 'Submit' : 'My'
    }
    const approved = await read(from.value)
    // If a change was refused, shows it with the reason instead of the approved record, so that the doctor can correct
    // it.
    if (from.value === 'Submit' || !approved?.isAudited || approved.tempStatus !== 'Refused') return approved
    from.value = 'Submit'
    return read(from.value)
  })
  const identity = computed(() => identityOf(record.data || {}, userType))

  watch(
    () => record.data,
    (loaded) => loaded && (btnStatus.value = formState(loaded, from.value) ?? btnStatus.value),
  )
  return { from, record, identity, btnStatus }
}
