import { groupBy } from '@/common/grouping'
import { joined } from '@/common/lists'
import type { TeamPatient } from '@/features/patients/api'
import { namesOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient } from '@/features/plans/api'
import { plansOfPatient } from '@/features/plans/issue'

/**
 * The text that names some plans of the patients to transfer, such as "化疗周期随访计划（杜远志、石决明）". Undefined if a request fails.
 */
export async function namedPlans(
  patients: readonly TeamPatient[],
  isNamed: (plan: ManagementPlanPatient) => boolean,
) {
  const plans = await Promise.all(
    patients.map(async ({ patientId, teamId = '', patient }) => {
      const issued = await plansOfPatient({ patientId, teamId })
      return issued
        ?.filter(isNamed)
        .map(({ managementPlan }) => ({ name: managementPlan?.planName, patient }))
    }),
  )
  const named = joined(plans)
  return (
    named &&
    groupBy(named, ({ name }) => name)
      .map(({ key, items }) => `${key}（${namesOf(items, patients)}）`)
      .join('、')
  )
}
