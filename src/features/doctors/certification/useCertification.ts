import { computed, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { useLoader } from '@/composables/useLoader'
import { refreshUser } from '@/store/user'
import type { Identity } from '../api'
import { certificationFormOf, identityOf } from './certificationForm'
import { formState, hasOpenSubmission, type FormState } from './certificationState'
import { profileFormOf } from './profileForm'

/** These openers cannot know which record there is to show; the current user tells. */
const UNDECIDED = ['identified', 'message']

/** The record behind the certification form, the values in the form, and what may be done with them. */
export function useCertification(openedFrom: string, userType?: Identity) {
  const from = ref(openedFrom)
  const form = ref(profileFormOf({}))
  const btnStatus = ref<FormState | undefined>(openedFrom === 'identified' ? 'submit' : undefined)

  const loader = useLoader(async () => {
    if (UNDECIDED.includes(from.value)) {
      const user = await refreshUser()
      if (!user.success) return undefined
      from.value = hasOpenSubmission(user.data?.physician) ? 'Submit' : 'My'
    }
    const reply = await request('/physicianTemp/myCertification', { type: from.value })
    return reply.success ? (reply.data?.physician ?? {}) : undefined
  })

  const detail = computed(() => loader.data ?? {})
  const identity = computed(() => identityOf(detail.value, userType))

  watch(detail, (record) => {
    form.value = certificationFormOf(record, identity.value)
    btnStatus.value = formState(record, from.value) ?? btnStatus.value
  })

  return { loading: computed(() => loader.loading), from, detail, identity, form, btnStatus }
}
