import { expect, test } from 'vitest'
import type { ExecStatus, NodeTime, PlanPatientNode, PlanPatientTask } from '../api'
import { baselineEffectText, baselineEffect, movedBy, newDatesText } from './baseline'

/** One node a week, from the baseline on, each with a task of the given status. */
function nodesFrom(baseline: string | undefined, statuses: ExecStatus[]): PlanPatientNode[] {
  return statuses.map((execStatus, weeks) => {
    const day = baseline && new Date(Date.parse(baseline) + weeks * 7 * 86_400_000).toISOString()
    const planExecTime = day && `${day.slice(0, 10)} 09:00:00`
    const task = { id: `t${weeks}`, execStatus, planExecTime }
    return {
      id: `n${weeks}`,
      nodeTime: weeks,
      nodeTimeType: 'Week',
      planExecTime,
      managementPlanPatientTasks: [task],
    }
  })
}

const WAITING: ExecStatus[] = ['sent', 'WaitingDo', 'WaitingDo']
const NEVER_SENT: ExecStatus[] = ['WaitingDo', 'WaitingDo', 'WaitingDo']
const OVER: ExecStatus[] = ['sent', 'Expired', 'Expired']

test.each([
  ['28 December', '2026-12-28'],
  ['3 January', '2027-01-03'],
])('on %s, a new baseline is asked about only if something is lost by it', (_, today) => {
  const told = (day: string, before: string | undefined, statuses: ExecStatus[]) => {
    const effect = baselineEffect(nodesFrom(before, statuses), day, today)
    return [effect.past, baselineEffectText(effect)]
  }
  expect(told(today, undefined, NEVER_SENT)).toEqual([0, undefined])
  expect(told('2026-12-20', undefined, NEVER_SENT)).toEqual([2, undefined])
  const nothing = '没有待发送的任务'
  expect(told('2026-01-03', undefined, NEVER_SENT)).toEqual([3, nothing])
  expect(told('2026-12-27', '2026-12-28', WAITING)).toEqual([0, undefined])
  expect(told('2025-12-28', '2026-12-28', WAITING)).toEqual([2, '2个待执行的任务将过期，不会发送'])
  expect(told('2027-01-04', '2026-12-28', WAITING)).toEqual([0, '已发送的1个任务不会重发'])
  expect(told('2027-01-04', '2025-12-28', OVER)).toEqual([0, '已发送的1个任务不会重发'])
  expect(told('2027-01-04', '2025-12-28', ['Expired', 'Expired'])).toEqual([0, undefined])
  expect(told('2025-12-29', '2025-12-28', OVER)).toEqual([2, nothing])
  const allSent = [0, '已发送的3个任务不会重发']
  expect(told('2027-01-04', '2026-11-24', ['sent', 'Done', 'UnDone'])).toEqual(allSent)
})

test('a task that was put off keeps its own day when the baseline moves into the past', () => {
  const nodes = nodesFrom('2026-12-28', ['sent', 'WaitingDo', 'WaitingDo'])
  nodes[1]!.managementPlanPatientTasks![0]!.planExecTime = '2027-02-01 00:00:00'
  const effect = baselineEffect(nodes, '2025-12-28', '2026-12-28')
  expect(effect).toMatchObject({ coming: 1, lost: 1 })
  expect(baselineEffectText(effect)).toBe('1个待执行的任务将过期，不会发送，1个延后过的任务仍保留延后的日期')
})

const LOST = '1个待执行的任务将过期，不会发送'
const KEPT = '1个延后过的任务仍保留延后的日期'

test.each<[string, NodeTime, Partial<PlanPatientTask>, string]>([
  ['moved to before today', { nodeTimeType: 'Day', nodeTime: 6 }, {}, LOST],
  ['moved to today', { nodeTimeType: 'Day', nodeTime: 7 }, {}, ''],
  ['left where it is', { nodeTimeType: 'Week', nodeTime: 2 }, {}, ''],
  ['moved, after it was sent by hand', { nodeTimeType: 'Day', nodeTime: 6 }, { execStatus: 'sent' }, ''],
  ['moved, but put off', { nodeTimeType: 'Day', nodeTime: 6 }, { planExecTime: '2026-12-31 00:00:00' }, KEPT],
  ['moved, but deleted', { nodeTimeType: 'Day', nodeTime: 6 }, { id: 'deleted' }, ''],
])('what a patient misses by a node %s', (_, time, task, missed) => {
  // Due in one and in two weeks; the first is today.
  const nodes = nodesFrom('2026-12-21', ['sent', 'WaitingDo', 'WaitingDo']).slice(1)
  const [today, next] = nodes
  next!.managementPlanPatientTasks = [{ ...next!.managementPlanPatientTasks![0]!, id: 't1', ...task }]
  const edited = [
    { ...today, planNodeTaskList: [{ id: today!.managementPlanPatientTasks![0]!.id }] },
    { id: next!.id, ...time, planNodeTaskList: [{ id: 't1' }] },
  ]
  expect(newDatesText(baselineEffect(movedBy(edited, nodes), '2026-12-21', '2026-12-28'))).toBe(missed)
})
