import { nowText } from '@/common/dates'
import { checkTeamUserPermissonByCode, hasAddAuth } from '@/common/permissions'
import { getUserId } from '@/common/signIn'
import { hasLeft } from '@/features/patients/standing'
import { logger } from '@/platform/logger'
import { openPage } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { linkTo, type LinkQuery } from '@/urls/links'
import type { HostRole, RecordHost } from '../host'
import type { EvaluationRecord } from './api'

type Actor = Pick<RecordHost, 'role' | 'status' | 'source'>

/** A data manager has one right for everything; a doctor has one for each action. */
export const holdsRight = (role: HostRole, code: 'AddEvaluation' | 'UpdateEvaluation') =>
  role === 'dataManager' ? hasAddAuth(useStore().userPlatform) : checkTeamUserPermissonByCode(code)

export const mayAdd = (actor: Actor) =>
  holdsRight(actor.role, 'AddEvaluation') && (actor.role === 'dataManager' || !hasLeft(actor))

/** A doctor without the right sees the add buttons too, and is told on a tap whom to ask. */
export const offersAdding = (actor: Actor) =>
  actor.role === 'dataManager' ? mayAdd(actor) : !hasLeft(actor) && actor.source !== 'order'

export const mayChange = (actor: Actor, record: EvaluationRecord) =>
  holdsRight(actor.role, 'UpdateEvaluation') &&
  (actor.role === 'dataManager' || !(hasLeft(actor) || record.mpPlatform))

type Area = ReturnType<typeof areaOf>
type DetailRoute = `pages/${Area}/evaluation-detail`
type EditRoute = `pages/${Area}/evaluation-edit`

const areaOf = (role: HostRole) => (role === 'dataManager' ? 'dataManage' : 'patient')

export const openEvaluation = (role: HostRole, query: LinkQuery<DetailRoute>) =>
  openPage(linkTo(`pages/${areaOf(role)}/evaluation-detail`, query))

export const openEditor = (role: HostRole, query: LinkQuery<EditRoute>) =>
  openPage(linkTo(`pages/${areaOf(role)}/evaluation-edit`, query))

export function trackEvaluation(event: string, patientId: string | undefined) {
  logger.track(event, { userId: getUserId(), patientId, nowDate: nowText() })
}
