import { dayOf, hospitalTime } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { namesOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'
import { unfinishedPlansOf } from '../issue'
import { EXPIRED_DAYS } from './actions'
import { noticeOf, passedTasks } from './baseline'
import { mayLose, readOwnNodes, returnsText, revivedText } from './carryOver'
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

/** For the question about a team's plan that is to go on: whose return has passed unsent, also where the plan was changed without them, and who has died. */
export async function missedText(managementPlanId: string, teamId: string) {
  const followers = await unfinishedPlansOf({ managementPlanId, teamId }, QUIET).catch(ignoreNetworkError)
  const runs = (followers ?? []).filter((run) => mayLose(run) && run.beginTime)
  const own = await readOwnNodes(runs)
  const missed = returnsText(
    runs.map(({ id, patient }) => ({ patient, tasks: missedTasks(own.get(id) ?? []) })),
  )
  const unread = runs.filter(({ id }) => !own.has(id))
  const revived = revivedText(followers ?? [])
  return [
    missed && `\n以下回院提醒已过期，未发送：${missed}`,
    unread.length && `\n未能读取${namesOf(unread)}的管理计划，其回院提醒可能已过期。`,
    revived && `\n${revived}`,
  ]
    .filter(Boolean)
    .join('')
}

/** For the question about a team's plan that is to pause: who has paused already goes on with all the others. */
export async function pausedText(managementPlanId: string, teamId: string) {
  const followers = await unfinishedPlansOf({ managementPlanId, teamId }, QUIET).catch(ignoreNetworkError)
  const paused = (followers ?? []).filter(({ isPause }) => isPause)
  return paused.length ? `\n${namesOf(paused)}的计划已单独暂停，恢复模板后也会恢复。` : ''
}
