import { groupBy } from '@/common/grouping'
import { isUnfinished } from '@/common/issuedPlans'
import { joined } from '@/common/lists'
import type { TeamPatient } from '@/features/patients/api'
import { namesOf } from '@/features/patients/namesOf'
import { plansOfPatient } from '@/features/plans/issue'

/**
 * The text that names the unfinished plans of the patients to transfer, such as "化疗周期随访计划（杜远志、石决明）". These plans stay
 * with the old team unless they are transferred, too. Undefined if a request fails.
 */
export async function stayingPlans(patients: readonly TeamPatient[]) {
  const plans = await Promise.all(
    patients.map(async ({ patientId, teamId = '', patient }) => {
      const issued = await plansOfPatient({ patientId, teamId })
      return issued
        ?.filter(isUnfinished)
        .map(({ managementPlan }) => ({ name: managementPlan?.planName, patient }))
    }),
  )
  const staying = joined(plans)
  return (
    staying &&
    groupBy(staying, ({ name }) => name)
      .map(({ key, items }) => `${key}（${namesOf(items, patients)}）`)
      .join('、')
  )
}
