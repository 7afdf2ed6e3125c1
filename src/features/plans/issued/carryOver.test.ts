import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { ManagementPlanPatient, PlanNode, TaskType } from '../api'
import { draftOf } from '../plan'
import { expectedNodes } from './baseline'
import { carryOverQuestion } from './carryOver'

const day = (ahead: number) => dayjs().add(ahead, 'day').format('YYYY-MM-DD')

const node = (id: string, days: number, taskType: TaskType): PlanNode => ({
  id,
  nodeTimeType: 'Day',
  nodeTime: days,
  planNodeTaskList: [{ id: `task-${id}`, taskType }],
})
const before = draftOf({ planNodes: [node('scale', 14, 'Scale'), node('return', 21, 'BackHospital')] })
const moved = (scale: number, back: number, isSynSystime = false) =>
  draftOf({ planNodes: [node('scale', scale, 'Scale'), node('return', back, 'BackHospital')], isSynSystime })

/** A patient whose plan began so many days ago. */
const run = (name: string, days?: number, rest?: Partial<ManagementPlanPatient>): ManagementPlanPatient => ({
  id: name,
  patientId: name,
  patient: { id: name, name },
  status: 'InProgress',
  beginTime: days === undefined ? undefined : `${day(-days)} 00:00:00`,
  ...rest,
})
const runs = [
  run('杜远志', 20),
  run('石决明', 10),
  run('陈广白'),
  run('沈南星', 20, { status: 'Stopped' }),
  run('秦苍术', 20, { patient: { id: '秦苍术', isDeath: true } }),
]
const asPlanned = runs.map(({ id, beginTime }) => [id, expectedNodes(before.planNodes, beginTime)] as const)

const AS_EVER = '是否将此修改同步至已关联此模板的5名患者？若同步，患者的自定义管理计划，将被覆盖'

test.each([
  ['nothing that somebody loses', moved(14, 20), ''],
  ['a later return', moved(14, 30), ''],
  ['an earlier return', moved(14, 18), `若同步，杜远志有任务不会再发送。其中回院提醒：杜远志（${day(1)}）`],
  [
    'an earlier return in a plan without its scale',
    draftOf({ planNodes: [node('return', 18, 'BackHospital')] }),
    `若同步，杜远志有任务不会再发送。其中回院提醒：杜远志（${day(1)}）`,
  ],
  ['an earlier scale', moved(9, 21), '若同步，石决明有任务不会再发送。'],
  [
    'both',
    moved(9, 9),
    `若同步，杜远志、石决明有任务不会再发送。其中回院提醒：杜远志（${day(1)}）、石决明（${day(11)}）`,
  ],
  [
    'the baseline of the records',
    moved(9, 9, true),
    '患者的基线时间也将更新为最新的系统时间，更新后日期已过的任务不会发送。',
  ],
])('the question about the patients names what they lose by %s', (_, edited, effect) => {
  expect(carryOverQuestion(runs, before, edited, new Map(asPlanned))).toBe(
    effect ? `${AS_EVER}。\n${effect}` : AS_EVER,
  )
})

test('whom an earlier edit has not reached loses by the next one what he still waits for', () => {
  const own = expectedNodes(before.planNodes, `${day(-20)} 00:00:00`).map((each) => ({
    ...each,
    id: `own-${each.id}`,
  }))
  const question = carryOverQuestion(
    runs,
    moved(14, 18),
    moved(14, 18),
    new Map([...asPlanned, ['杜远志', own]]),
  )
  expect(question).toBe(
    `${AS_EVER}。\n若同步，杜远志有任务不会再发送。其中回院提醒：杜远志（${day(1)}）\n若同步，以下回院提醒将改为模板的日期：石决明（${day(11)}）、陈广白（未设置基线）`,
  )
})

test.each([
  ['moves', moved(14, 35), `。\n若同步，以下延后过的回院提醒仍保留延后的日期：杜远志（${day(5)}）`],
  ['leaves where it is', moved(10, 21), ''],
  [
    'replaces',
    draftOf({ planNodes: [node('scale', 14, 'Scale'), node('new', 35, 'BackHospital')] }),
    `。\n若同步，以下回院提醒将改为模板的日期：杜远志（${day(5)}）`,
  ],
])('a return that was put off is named if the edit %s its node', (_, edited, effect) => {
  const own = expectedNodes(before.planNodes, `${day(-20)} 00:00:00`)
  for (const task of own.at(-1)?.managementPlanPatientTasks ?? []) task.planExecTime = `${day(5)} 00:00:00`
  const question = carryOverQuestion(runs.slice(0, 1), before, edited, new Map([['杜远志', own]]))
  expect(question).toBe(`${AS_EVER.replace('5名', '1名')}${effect}`)
})

const added = (days: number) =>
  draftOf({ planNodes: [...before.planNodes, node('added', days, 'BackHospital')] })

test.each([
  ["after the plan's end", 25, before, 5],
  ["on the same day as the team's", 21, before, 1],
  ['though the team adds a later one', 25, added(60), 5],
  ['unless the team adds the same', 25, added(25), undefined],
])('a return that only one patient has is named before it is overwritten: %s', (_, days, edited, ahead) => {
  const extra = { ...node('extra', days, 'BackHospital'), id: 'own-extra' }
  const own = expectedNodes([...before.planNodes, extra], `${day(-20)} 00:00:00`)
  const question = carryOverQuestion(runs, before, edited, new Map([...asPlanned, ['杜远志', own]]))
  const loss = ahead && `。\n若同步，杜远志有任务不会再发送。其中回院提醒：杜远志（${day(ahead)}）`
  expect(question).toBe(`${AS_EVER}${loss ?? ''}`)
})

test.each([
  ['an edit of something else', before, `。\n若同步，以下回院提醒将改为模板的日期：杜远志（${day(10)}）`],
  ['an edit that brings the same day', moved(14, 30), ''],
])('a return that was moved for one patient is named before it is moved back: %s', (_, edited, effect) => {
  const own = expectedNodes(moved(14, 30).planNodes, `${day(-20)} 00:00:00`)
  const question = carryOverQuestion(runs, before, edited, new Map([...asPlanned, ['杜远志', own]]))
  expect(question).toBe(`${AS_EVER}${effect}`)
})

test.each([
  ['stays with its return', before, ''],
  [
    'is named if the return was deleted and added again',
    draftOf({ planNodes: [node('scale', 14, 'Scale'), node('again', 21, 'BackHospital')] }),
    `。\n以下入院预约将被删除：杜远志（${day(3)}）`,
  ],
])('an admission %s', (_, edited, effect) => {
  const own = expectedNodes(before.planNodes, `${day(-20)} 00:00:00`)
  for (const task of own.at(-1)?.managementPlanPatientTasks ?? [])
    Object.assign(task, { execStatus: 'Done', extData: { inHospitalDate: `${day(3)} 00:00:00` } })
  const question = carryOverQuestion(runs, before, edited, new Map([...asPlanned, ['杜远志', own]]))
  expect(question).toBe(`${AS_EVER}${effect}`)
})

test('what a colleague has kept from patients, or switched off for one, is named before it comes along', () => {
  const stored = { ...added(25), isCircle: true }
  const question = carryOverQuestion(
    runs.map((one) => ({ ...one, isCircle: one.id !== '石决明' })),
    stored,
    { ...stored, planName: '新名称' },
    new Map([...asPlanned, ['石决明', expectedNodes(stored.planNodes, `${day(-10)} 00:00:00`)]]),
  )
  expect(question).toBe(
    `${AS_EVER}。\n若同步，杜远志、陈广白还会收到现在没有的任务：回院提醒。\n若同步，石决明已单独关闭的循环将重新开启。`,
  )
})
