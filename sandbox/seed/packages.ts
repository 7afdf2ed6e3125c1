import type { FollowStatus } from '@/features/orders/api'
import { table } from '../world'
import { DAY, daysAgo, daysAhead, HOUR, minutesAgo } from './dates'
import { withOrderNumbers, type StoredOrder } from './orders'
import { PATIENT, patientsIn, teamPatientsIn } from './patients'
import { TEAM } from './teams'

/** The seeded follow-up packages. Every other holder of one has `package-<patient id>`. */
export const PACKAGE = {
  /** The package of `PATIENT.bowel`, which waits for confirmation. */
  unconfirmed: 'package-unconfirmed',
  /** Two renewals of the package of `PATIENT.breast`, which wait for confirmation. */
  renewal: 'package-renewal',
  secondRenewal: 'package-second-renewal',
  /** A confirmed renewal for `PATIENT.lung` whose period has not begun. */
  queued: 'package-queued',
  /** The package of `PATIENT.lung`, in service and with overdue messages. */
  running: `package-${PATIENT.lung}`,
  done: 'package-done',
  cancelled: 'package-cancelled',
} as const

export interface StoredPackage extends StoredOrder {
  status: FollowStatus
  days: number
  beginsAt: number
  isRenewal?: boolean
  /** The moment at which the package is cancelled, unless the doctor has confirmed it. */
  confirmBy?: number
  overdueMessages?: number
}

/** How long a doctor has to confirm a package. */
const CONFIRM_WITHIN = DAY

export const packagesIn = table((world): StoredPackage[] => {
  function bought(
    id: string,
    patientId: string,
    status: FollowStatus,
    beginsAt: number,
    rest?: Partial<StoredPackage>,
  ) {
    const teamId = teamPatientsIn(world).find((row) => row.patientId === patientId)?.teamId ?? TEAM.paid
    return {
      id,
      patientId,
      status,
      beginsAt,
      teamId,
      days: 90,
      fee: 59_700,
      paidAt: beginsAt - HOUR,
      ...rest,
    }
  }
  const unconfirmed = (minutes: number, isRenewal = false) => ({
    isRenewal,
    paidAt: minutesAgo(minutes),
    confirmBy: minutesAgo(minutes) + CONFIRM_WITHIN,
  })
  const running = patientsIn(world).flatMap(({ id, expirationDay }) => {
    if (!expirationDay) return []
    const beginsAt = daysAgo(89 - expirationDay)
    const overdueMessages = id === PATIENT.lung ? 2 : 0
    return bought(`package-${id}`, id, 'InServer', beginsAt, { confirmedAt: beginsAt, overdueMessages })
  })
  return withOrderNumbers('SF', [
    bought(PACKAGE.unconfirmed, PATIENT.bowel, 'ToBeServered', Date.now(), unconfirmed(40)),
    bought(PACKAGE.renewal, PATIENT.breast, 'ToBeServered', daysAhead(6), unconfirmed(95, true)),
    bought(PACKAGE.secondRenewal, PATIENT.breast, 'ToBeServered', daysAhead(96), unconfirmed(90, true)),
    bought(PACKAGE.queued, PATIENT.lung, 'WaitService', daysAhead(87), {
      isRenewal: true,
      paidAt: daysAgo(1),
    }),
    ...running,
    bought(PACKAGE.done, PATIENT.stomach, 'Completed', daysAgo(125), {
      confirmedAt: daysAgo(125),
      endedAt: daysAgo(36, '23:59'),
    }),
    bought(PACKAGE.cancelled, PATIENT.longName, 'Cancel', daysAgo(2), {
      cancelledAt: daysAgo(2, '11:00'),
      cancelReason: '患者已转往当地医院随访',
    }),
  ])
})
