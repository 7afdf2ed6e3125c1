import { useReply } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import type { TeamPatient } from '@/features/patients/api'
import { namesOf } from '@/features/patients/namesOf'
import type { EarlyWarningSetting } from './api'

/**
 * Names all to whom a limit applies: the patient for whom it was made, and those under "同步患者". The page that shows it may
 * be that of any of them.
 */
export function useEverybodyIn(setting: () => EarlyWarningSetting | false | undefined) {
  const team = useTeam()
  const first = useReply(
    '/patient/get',
    () => {
      const { patientId: id } = setting() || {}
      return id && { id, teamId: team.id }
    },
    { showError: false },
  )
  return (synced: readonly TeamPatient[]) => {
    const rows = [{ patient: first.data || undefined }, ...synced]
    return rows.map((row) => namesOf([row], rows)).join('、')
  }
}
