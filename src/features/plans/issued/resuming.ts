import { dayOf, hospitalTime } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'
import { plansIssuedFrom } from '../issue'
import { EXPIRED_DAYS } from './actions'
import { baselineNotice, passedTasks } from './baseline'
import { hasDaysToCome, namedDays } from './namedDays'
import { requestNodes } from './nodes'

// Texts about tasks that came due during a pause and were never sent. A plan can be resumed even if these tasks can't
// be read, so such errors are not shown.

const QUIET = { showError: false, showLoading: true }

const readNodes = async (id: string) => rowsOf(await requestNodes(id, QUIET))

/**
 * The tasks that expired unsent in the last `EXPIRED_DAYS` days. Older ones are not blamed on the pause: the plan may
 * have been issued long after its baseline.
 */
function missedTasks(nodes: readonly PlanPatientNode[]) {
  const first = hospitalTime().subtract(EXPIRED_DAYS, 'day').format('YYYY-MM-DD')
  return passedTasks(nodes).filter(({ planExecTime }) => dayOf(planExecTime) >= first)
}

/** The toast after one patient's plan was resumed. */
export async function resumeNotice({ id, beginTime }: Pick<ManagementPlanPatient, 'id' | 'beginTime'>) {
  const nodes = beginTime && (await readNodes(id).catch(ignoreNetworkError))
  return nodes ? baselineNotice(dayOf(beginTime), { past: missedTasks(nodes).length }) : '更新成功'
}

/**
 * Added to the question before a team's plan is resumed. Names the patients whose back-to-hospital reminder has expired
 * unsent.
 */
export async function missedText(managementPlanId: string, teamId: string) {
  const issued = await plansIssuedFrom({ managementPlanId, teamId }, QUIET).catch(ignoreNetworkError)
  const missed = await namedDays((issued ?? []).filter(hasDaysToCome), (nodes) =>
    missedTasks(nodes)
      .filter(({ execType }) => execType === 'BackHospital')
      .map(({ planExecTime }) => dayOf(planExecTime)),
  )
  return missed && `\n以下回院提醒已过期，未发送：\n${missed}`
}
