import { watchEffect } from 'vue'
import { useCatchUp } from '@/composables/useCatchUp'
import { useReply } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { onPageReturn, usePage } from '@/runtime/page'
import type { PatientLook } from './api'
import { factsOf } from './namesOf'

/**
 * Has the page's bar say whose page it is: `useOwner(() => order.data && order.data.patientInfo)`. Take the patient
 * from the page's own record, since the page below may be somebody else's. False while that loads, undefined for nobody.
 */
export function useOwner(patient: () => PatientLook | false | undefined) {
  const page = usePage()
  watchEffect(() => {
    const owner = patient()
    if (owner) {
      // Else a report or a form looks as for the living.
      const facts = [...factsOf(owner), owner.isDeath && '已去世']
      page.owner = { name: owner.name, facts: facts.filter(Boolean).join('｜') }
    } else page.owner = owner === false ? {} : null
  })
}

/**
 * The patient whose page this is, for a record or an address that gives only the id: the bar names them, and the page
 * learns how they stand in its team.
 */
export function useOwnPatient(id: () => string | false | undefined) {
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
  useCatchUp(retry)
  useOwner(() => (id() || id() === false ? patient.data : undefined))
  return patient
}
