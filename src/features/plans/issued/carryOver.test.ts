import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { PlanNode, PlanPatientTask, TaskType } from '../api'
import { expectedNodes } from './baseline'
import { uncertainDays } from './carryOver'

const day = (ahead: number) => dayjs().add(ahead, 'day').format('YYYY-MM-DD')

const node = (days: number, taskType: TaskType): PlanNode => ({
  id: `${taskType}-${days}`,
  nodeTimeType: 'Day',
  nodeTime: days,
  planNodeTaskList: [{ id: `task-${days}`, taskType }],
})
const scale = node(14, 'Scale')
const former = [scale, node(21, 'BackHospital')]
/** The plan of a patient that began 20 days ago, so that the return is due tomorrow. */
const issued = (planNodes = former, ofReturn: Partial<PlanPatientTask> = {}) => {
  const nodes = expectedNodes(planNodes, `${day(-20)} 00:00:00`)
  Object.assign(nodes.at(-1)?.managementPlanPatientTasks?.[0] ?? {}, ofReturn)
  return nodes
}

test.each([
  ['keeps it', former, []],
  ['keeps it, and adds a later one', [...former, node(42, 'BackHospital')], []],
  ['keeps it, and moves a scale', [node(9, 'Scale'), node(21, 'BackHospital')], []],
  ['has it earlier', [scale, node(18, 'BackHospital')], [day(1)]],
  ['has it later', [scale, node(35, 'BackHospital')], [day(1)]],
  ['has none', [scale], [day(1)]],
])("a return may not stay unless the team's plan has it on that day: the plan %s", (_, planNodes, days) => {
  expect(uncertainDays(issued(), { planNodes })).toEqual(days)
})

test('what was arranged for one patient may not stay, also if the edit leaves the return', () => {
  const own = issued([...former, node(25, 'BackHospital')])
  expect(uncertainDays(own, { planNodes: former })).toEqual([day(5)])
  const putOff = issued(former, { planExecTime: `${day(5)} 00:00:00` })
  expect(uncertainDays(putOff, { planNodes: former })).toEqual([day(5)])
})

test('an admission goes with its return', () => {
  const extData = { inHospitalDate: `${day(3)} 00:00:00` }
  const booked = issued(former, { execStatus: 'Done', extData })
  expect(uncertainDays(booked, { planNodes: former })).toEqual([])
  expect(uncertainDays(booked, { planNodes: [scale] })).toEqual([day(3)])
})
