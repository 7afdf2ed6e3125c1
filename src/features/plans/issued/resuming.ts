import { dayOf, hospitalTime } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'
import { followersOf } from '../issue'
import { EXPIRED_DAYS } from './actions'
import { noticeOf, passedTasks } from './baseline'
import { returnsText } from './carryOver'
import { requestNodes } from './nodes'

// Whatever was due during a pause has passed by now. So a plan goes on also if none of this can be read.

const QUIET = { showError: false, showLoading: true }

const readNodes = async (id: string) => rowsOf(await requestNodes(id, QUIET))

/** What has passed unsent of late. Older tasks have nothing to do with a pause, as in a plan issued long after its baseline. */
function missedTasks(nodes: readonly PlanPatientNode[]) {
  const first = hospitalTime().subtract(EXPIRED_DAYS, 'day').format('YYYY-MM-DD')
  return passedTasks(nodes).filter(({ planExecTime }) => dayOf(planExecTime) >= first)
}

/** For the toast about one patient's plan that goes on. */
export async function resumeNotice({ id, beginTime }: Pick<ManagementPlanPatient, 'id' | 'beginTime'>) {
  const nodes = beginTime && (await readNodes(id).catch(ignoreNetworkError))
  return nodes ? noticeOf(dayOf(beginTime), { past: missedTasks(nodes).length }) : '更新成功'
}

/** Each patient's own nodes are read: the team's plan may have changed without being carried over to them. */
async function readMissed(managementPlanId: string, teamId: string) {
  const followers = (await followersOf({ managementPlanId, teamId }, QUIET)) ?? []
  const begun = followers.filter(({ patient, beginTime }) => !patient?.isDeath && beginTime)
  const read = begun.map(async ({ id, patient }) => {
    const nodes = await readNodes(id)
    return nodes && { patient, tasks: missedTasks(nodes) }
  })
  const rows = await Promise.all(read)
  return rows.every((row) => row !== undefined) ? rows : []
}

/** For the question about a team's plan that is to go on: whose return has passed unsent. */
export async function missedText(...plan: Parameters<typeof readMissed>) {
  const missed = returnsText((await readMissed(...plan).catch(ignoreNetworkError)) ?? [])
  return missed && `\n以下回院提醒已过期，未发送：${missed}`
}
