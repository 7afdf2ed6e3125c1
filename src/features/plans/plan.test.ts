import { expect, test } from 'vitest'
import type { NodeTimeUnit, PlanNode } from './api'
import { draftFault, draftOf, nodeKey, nodeTimeText, sortNodes } from './plan'
import { articleTasks, reminderTask } from './tasks'

const at = (nodeTime: number, nodeTimeType?: NodeTimeUnit): PlanNode => ({ nodeTime, nodeTimeType })

test.each([
  [at(-2, 'Week'), '前2周'],
  [at(0, 'Day'), '当天'],
  [at(1, 'Year'), '后1年'],
  [at(3), '后3'],
])('%o reads %s', (node, text) => expect(nodeTimeText(node)).toBe(text))

test('nodes sort by their days, and equal ones keep their order', () => {
  const nodes = [
    at(13, 'Month'),
    at(1, 'Year'),
    at(31, 'Day'),
    at(1, 'Month'),
    at(1, 'Week'),
    at(7, 'Day'),
    at(-3, 'Day'),
  ]
  expect(sortNodes(nodes).map(nodeKey).join()).toBe('Day-3,Week1,Day7,Month1,Day31,Year1,Month13')
  expect(sortNodes([at(4, 'Week')], 'sortDayCount')).toEqual([{ ...at(4, 'Week'), sortDayCount: 28 }])
})

const named = { planName: '随访', basicTimeTypeDesc: '出院' }
const filled = { ...at(1, 'Day'), planNodeTaskList: [{ id: 't' }] }

test.each([
  [{}, '请输入管理计划名称'],
  [{ planName: '随访' }, '请先选择基准时间'],
  [named, '请先添加节点'],
  [{ ...named, planNodes: [filled, at(2, 'Day')] }, '节点任务不能为空'],
  [{ ...named, planNodes: [filled, filled] }, undefined],
])('saving %j is refused with %s', (plan, fault) => expect(draftFault(draftOf(plan))?.text).toBe(fault))

test('a node takes an article once, whatever else has the same id', () => {
  const tasks = articleTasks(
    [{ id: 'a' }, { id: 'b' }],
    [
      { id: '1', taskType: 'PatientEducation', targetId: 'a' },
      { id: '2', taskType: 'Scale', targetId: 'b' },
    ],
  )
  expect(tasks.map((task) => task.targetId)).toEqual(['b'])
})

test('a voice template gives its address as the content and its name as the title', () => {
  const template = { type: 'Voice', title: 'https://x/a.mp3', voiceTitle: '服药' } as const
  expect(reminderTask(template, 'Remind')).toMatchObject({
    content: template.title,
    title: '服药',
    contentType: 'Voice',
  })
})
