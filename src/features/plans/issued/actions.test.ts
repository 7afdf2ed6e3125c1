import { expect, test } from 'vitest'
import type { IssuedStatus, PlanPatientTask } from '../api'
import { planShownFirst, nextNode, taskActions, type TaskAction, type TaskSetting } from './actions'

const today = new Date('2025-03-31T15:00:00').getTime()
const plan = (status: IssuedStatus) => ({ id: status, patientId: 'p', status })
const usual: TaskSetting = {
  context: { patient: { id: 'p', status: 'Bind' } },
  plan: plan('InProgress'),
  today,
}
const moved = { context: { patient: { id: 'p', status: 'Transfer' as const } } }
const admission = '2025-04-02 00:00:00'
const comeBack = { execType: 'BackHospital' } as const

test.each<[string, Partial<PlanPatientTask>, Partial<TaskSetting>, TaskAction[]]>([
  ['expired for 30 days', { execStatus: 'Expired', planExecTime: '2025-03-01 09:00:00' }, {}, ['send']],
  ['expired for 31 days', { execStatus: 'Expired', planExecTime: '2025-02-28 23:00:00' }, {}, []],
  ['done', { execStatus: 'Done' }, {}, []],
  ['of a finished plan', {}, { plan: plan('Finished') }, []],
  ['of a stopped plan', {}, { plan: plan('Stopped') }, []],
  ['in a case discussion', {}, { context: { ...usual.context, source: 'case' } }, []],
  ['of a dead patient', {}, { context: { patient: { id: 'p', isDeath: true } } }, []],
  ['to return, waiting', comeBack, {}, ['confirm']],
  ['to return, paused', { ...comeBack, execStatus: 'Pause' }, {}, []],
  ['to return, done', { ...comeBack, execStatus: 'Done' }, {}, ['admit']],
  ['to return, sent, plan over', { ...comeBack, execStatus: 'sent' }, { plan: plan('Finished') }, ['admit']],
  ['to return, patient moved', { ...comeBack, execStatus: 'sent' }, moved, []],
  [
    'to return, booked, patient moved',
    { ...comeBack, execStatus: 'sent', extData: { inHospitalDate: admission } },
    { ...moved, admission },
    ['appointment'],
  ],
])('a task %s', (_, task, setting, actions) => {
  const waiting = { id: 't', execType: 'Scale', execStatus: 'WaitingDo' } as const
  expect(taskActions({ ...waiting, ...task }, { ...usual, ...setting })).toEqual(actions)
})

test('the tab opens on the first running plan, at the node that is due next', () => {
  expect(planShownFirst([plan('Finished'), plan('Paused'), plan('InProgress')])?.id).toBe('Paused')

  const nodes = ['03-01', '03-31', '04-30'].map((id) => ({ id, planExecTime: `2025-${id} 09:00:00` }))
  expect(nextNode(nodes, today)?.id).toBe('03-31')
  expect(nextNode(nodes, new Date('2025-06-01').getTime())?.id).toBe('03-01')
})
