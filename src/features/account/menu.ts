import { isRecord, parseJson } from '@/common/json'
import { certificationStateOf, roleOf, type Physician, type UserInfo } from '@/common/user'
import { mayReceive } from '@/features/doctors/certification/certificationState'
import {
  ONLY_FOR_DOCTORS,
  NO_TEAM,
  NURSE_WITHOUT_TEAM,
  reviewNotice,
  type GateNotice,
} from '@/features/home/gate'
import { linkTo } from '@/urls/links'

/** The menu entries that not every user may open: plans, case discussions, teams, orders and the reception settings. */
export type GatedEntry = 'gljh' | 'bltl' | 'wdtd' | 'zxjz' | 'jzsz'

/** What happens instead of opening a menu entry: another screen or a notice. Undefined if the entry may open. */
export function menuGate(
  id: GatedEntry,
  physician: Physician | undefined,
  hasTeam: boolean,
): string | GateNotice | undefined {
  if (!physician || certificationStateOf(physician) === 'uncertified') return linkTo('pages/user/identified')
  if (id === 'wdtd') return undefined

  const isNurse = physician.role === 'Nurse'
  const cannotReceive = id === 'jzsz' && physician.isAudited && !mayReceive(physician)
  if ((isNurse && id === 'zxjz') || cannotReceive) return ONLY_FOR_DOCTORS

  const lacksTeam = id === 'gljh' && !hasTeam
  return reviewNotice(physician) ?? (lacksTeam ? (isNurse ? NURSE_WITHOUT_TEAM : NO_TEAM) : undefined)
}

/** Whether the user may open Orvena. The server switches it on for single accounts. */
export function mayUseOrvena(user: Partial<UserInfo> = {}) {
  const { physician, extData } = user
  const extras = typeof extData === 'string' ? parseJson(extData) : extData
  const modules = isRecord(extras) && extras.trial_modules
  return (
    roleOf(user) === 'Doctor' &&
    !!physician?.isAudited &&
    Array.isArray(modules) &&
    modules.includes('orvena')
  )
}
