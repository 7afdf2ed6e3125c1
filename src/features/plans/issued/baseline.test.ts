import { expect, test } from 'vitest'
import type { ExecStatus, PlanPatientNode } from '../api'
import { consequenceOf, effectOf } from './baseline'

/** A task on the day itself, which has gone out, and one after each further week. */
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
  const told = (day: string, before: string | undefined, statuses: ExecStatus[], status?: 'Finished') => {
    const effect = effectOf(nodesFrom(before, statuses), day, today)
    return [effect.past, consequenceOf({ status, beginTime: before }, effect)]
  }
  expect(told(today, undefined, NEVER_SENT)).toEqual([0, undefined])
  expect(told('2026-12-20', undefined, NEVER_SENT)).toEqual([2, undefined])
  expect(told('2026-01-03', undefined, NEVER_SENT)).toEqual([3, '全部3个任务均已过期，不会发送'])
  expect(told('2026-12-27', '2026-12-28', WAITING)).toEqual([0, undefined])
  expect(told('2025-12-28', '2026-12-28', WAITING)).toEqual([2, '2个待执行的任务将过期，不会发送'])
  expect(told('2026-12-28', '2025-12-28', OVER, 'Finished')).toEqual([0, '将按计划发送2个任务'])
  expect(told('2025-12-29', '2025-12-28', OVER, 'Finished')).toEqual([2, '没有待发送的任务'])
})

test('a task that was put off keeps its own day', () => {
  const nodes = nodesFrom('2026-12-28', WAITING)
  nodes[1]!.managementPlanPatientTasks![0]!.planExecTime = '2027-02-01 00:00:00'
  expect(effectOf(nodes, '2025-12-28', '2026-12-28')).toEqual({ ahead: 1, past: 1, lost: 1 })
})
