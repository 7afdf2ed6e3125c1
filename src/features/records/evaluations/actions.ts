import { nowText } from '@/common/dates'
import { hasAddAuth } from '@/common/permissions'
import { getUserId } from '@/common/server/session'
import type { PageTeam } from '@/composables/useTeam'
import { hasLeft } from '@/features/patients/active'
import { logger } from '@/platform/logger'
import { useStore } from '@/store/central'
import { linkTo, type LinkQuery } from '@/urls/links'
import type { HostRole, RecordHost } from '../host'
import type { EvaluationRecord } from './api'

type Actor = Pick<RecordHost, 'role' | 'status' | 'source'>

const isManager = () => hasAddAuth(useStore().userPlatform)

/**
 * Whether the user may add an evaluation. A data manager has one right for everything; a doctor has one for each
 * action, and it may not be known yet.
 */
export const mayAdd = (actor: Actor, team: PageTeam) =>
  actor.role === 'dataManager' ? isManager() : !hasLeft(actor) && team.may('AddEvaluation')

/**
 * Whether the buttons for adding an evaluation show. A doctor without the right sees them too, and is told on a tap
 * whom to ask.
 */
export const offersAdding = (actor: Actor) =>
  actor.role === 'dataManager' ? isManager() : !hasLeft(actor) && actor.source !== 'order'

export const mayChange = (actor: Actor, team: PageTeam, record: EvaluationRecord) =>
  actor.role === 'dataManager'
    ? isManager()
    : !hasLeft(actor) && !record.mpPlatform && team.may('UpdateEvaluation')

type Area = ReturnType<typeof areaOf>
type DetailRoute = `pages/${Area}/evaluation-detail`
type EditRoute = `pages/${Area}/evaluation-edit`

const areaOf = (role: HostRole) => (role === 'dataManager' ? 'dataManage' : 'patient')

export const evaluationAddress = (role: HostRole, query: LinkQuery<DetailRoute>) =>
  linkTo(`pages/${areaOf(role)}/evaluation-detail`, query)

export const editorAddress = (role: HostRole, query: LinkQuery<EditRoute>) =>
  linkTo(`pages/${areaOf(role)}/evaluation-edit`, query)

export function trackEvaluation(event: string, patientId: string | undefined) {
  logger.track(event, { userId: getUserId(), patientId, nowDate: nowText() })
}
