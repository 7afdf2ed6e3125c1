import { watchEffect } from 'vue'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useReply } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { onPageReturn, usePage } from '@/runtime/page'
import type { PatientLook } from './api'
import { factsOf } from './namesOf'

/**
 * Shows in the page's bar which patient the page is about:
 * `usePatientInBar(() => order.data && order.data.patientInfo)`. Take the patient from the page's own record, since the
 * page below may be about another one. Return false while the record loads, and undefined for no patient.
 */
export function usePatientInBar(patient: () => PatientLook | false | undefined) {
  const page = usePage()
  watchEffect(() => {
    const person = patient()
    if (person) {
      // The bar says if the patient has died. A report or a form would not show that otherwise.
      const facts = [...factsOf(person), person.isDeath && '已去世']
      page.person = { name: person.name, facts: facts.filter(Boolean).join('｜') }
    } else page.person = person === false ? {} : null
  })
}

/**
 * Loads the patient whom the page is about, for a record or an address that has only the id. The bar shows the name,
 * and the reply has the patient's state in the page's team.
 */
export function usePagePatient(id: () => string | false | undefined) {
  const team = useTeam()
  const patient = useReply(
    '/patient/get',
    () => {
      const own = id()
      return own && { id: own, teamId: team.id }
    },
    { showError: false },
  )
  const retry = async () => patient.failed && id() && patient.reload()
  onPageReturn(patient.reload)
  useAutoRefresh(retry)
  usePatientInBar(() => (id() || id() === false ? patient.data : undefined))
  return patient
}
