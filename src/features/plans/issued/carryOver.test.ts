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

const differ = (names: string) => `若同步，${names}的计划与模板不同，将改为与模板一致，请在同步后核对。`
const late = (names: string) => `若同步，${names}有任务的日期已过，不会发送。`
const check = (days: string) => `以下回院提醒或入院预约可能改期或取消，请记下，同步后核对：\n${days}`

const AS_EVER = '是否将此修改同步至已关联此模板的5名患者？若同步，患者的自定义管理计划，将被覆盖'

test.each([
  ['nothing that somebody loses', moved(14, 20), ''],
  ['a later return', moved(14, 30), ''],
  ['an earlier return', moved(14, 18), `${late('杜远志')}\n${check(`杜远志（${day(1)}）`)}`],
  [
    'an earlier return in a plan without its scale',
    draftOf({ planNodes: [node('return', 18, 'BackHospital')] }),
    `${late('杜远志')}\n${check(`杜远志（${day(1)}）`)}`,
  ],
  ['an earlier scale', moved(9, 21), late('石决明')],
  ['both', moved(9, 9), `${late('杜远志、石决明')}\n${check(`杜远志（${day(1)}）\n石决明（${day(11)}）`)}`],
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

test('whom an earlier edit has not reached, loses by the next one what he still waits for', () => {
  const own = expectedNodes(before.planNodes, `${day(-20)} 00:00:00`)
  const question = carryOverQuestion(
    runs.slice(0, 1),
    moved(14, 18),
    moved(14, 18),
    new Map([['杜远志', own]]),
  )
  expect(question).toContain(`。\n${differ('杜远志')}\n${check(`杜远志（${day(1)}）`)}`)
})

const replaced = draftOf({ planNodes: [node('scale', 14, 'Scale'), node('new', 35, 'BackHospital')] })
const deleted = draftOf({ planNodes: [node('scale', 14, 'Scale')] })

test.each([
  ['moves', moved(14, 35)],
  ['replaces', replaced],
  ['deletes', deleted],
  // An earlier edit, which was not carried over, may have changed it.
  ['leaves', moved(10, 21)],
])('what was arranged for one patient is named, also if the edit %s its return', (_, edited) => {
  const own = expectedNodes(before.planNodes, `${day(-20)} 00:00:00`)
  const [task] = own.at(-1)?.managementPlanPatientTasks ?? []
  const ask = () => carryOverQuestion(runs, before, edited, new Map([...asPlanned, ['杜远志', own]]))
  const named = (days: string) => `${AS_EVER}。\n${check(`杜远志（${days}）`)}`
  Object.assign(task ?? {}, { planExecTime: `${day(5)} 00:00:00` })
  expect(ask()).toBe(named(day(5)))
  Object.assign(task ?? {}, { execStatus: 'Done', extData: { inHospitalDate: `${day(3)} 00:00:00` } })
  expect(ask()).toContain(check(`杜远志（${day(3)}）`))
})

const added = (days: number) =>
  draftOf({ planNodes: [...before.planNodes, node('added', days, 'BackHospital')] })

test.each([
  ['which he alone has', [...before.planNodes, node('own', 25, 'BackHospital')], before, [1, 5]],
  [
    'though the team adds a later one',
    [...before.planNodes, node('own', 25, 'BackHospital')],
    added(60),
    [1, 5],
  ],
  ['which was moved for him', moved(14, 30).planNodes, before, [10]],
])('a return of one patient is named before it is overwritten: %s', (_, nodes, edited, ahead) => {
  const own = expectedNodes(nodes, `${day(-20)} 00:00:00`)
  const question = carryOverQuestion(runs, before, edited, new Map([...asPlanned, ['杜远志', own]]))
  expect(question).toBe(
    `${AS_EVER}。\n${differ('杜远志')}\n${check(`杜远志（${ahead.map(day).join('、')}）`)}`,
  )
})

test('whose plan differs is named: by a switch, a text, or a task that a colleague has kept from him', () => {
  const stored = { ...structuredClone(before), isCircle: true }
  const own = new Map(runs.map(({ id, beginTime }) => [id, expectedNodes(before.planNodes, beginTime)]))
  const question = () =>
    carryOverQuestion(
      runs.map((one) => ({ ...one, isCircle: one.id !== '石决明' })),
      stored,
      { ...stored, planName: '新名称' },
      own,
    )
  expect(question()).toBe(`${AS_EVER}。\n${differ('石决明')}`)

  const [scale] = stored.planNodes[0]?.planNodeTaskList ?? []
  Object.assign(scale ?? {}, { content: '请填写量表' })
  const [theirs] = own.get('陈广白')?.[0]?.managementPlanPatientTasks ?? []
  Object.assign(theirs ?? {}, { extData: { content: '发热请立即就医' } })
  own.get('杜远志')?.pop()
  expect(question()).toBe(`${AS_EVER}。\n${differ('杜远志、石决明、陈广白')}`)
})

test('a finished plan has an admission still to come, and a patient whom a switch has not reached gets it now', () => {
  const stored = { ...structuredClone(before), isSynSystime: true }
  const own = expectedNodes(before.planNodes, `${day(-40)} 00:00:00`)
  const [task] = own.at(-1)?.managementPlanPatientTasks ?? []
  Object.assign(task ?? {}, { execStatus: 'Done', extData: { inHospitalDate: `${day(3)} 00:00:00` } })
  const question = carryOverQuestion(
    [run('林半夏', 40, { status: 'Finished', isSynSystime: false })],
    stored,
    stored,
    new Map([['林半夏', own]]),
  )
  expect(question).toContain('患者的基线时间也将更新为最新的系统时间')
  expect(question).toContain(check(`林半夏（${day(3)}）`))
})

test.each([
  ['InProgress' as const, 20],
  ['Finished' as const, 25],
])(
  'who has got a task already reads it only once, though the edit moves it to a later day: %s',
  (status, ago) => {
    const own = expectedNodes(before.planNodes, `${day(-ago)} 00:00:00`)
    const [scale] = own[0]?.managementPlanPatientTasks ?? []
    Object.assign(scale ?? {}, { execStatus: 'Done' })
    const others = runs.slice(1)
    const question = carryOverQuestion(
      [run('杜远志', ago, { status }), ...others],
      before,
      moved(30, 21),
      new Map([...asPlanned, ['杜远志', own]]),
    )
    expect(question).toBe(`${AS_EVER}。\n若同步，杜远志已收到的任务改期后不会重发。`)
  },
)

const returns = (...days: [id: string, days: number][]) =>
  draftOf({ planNodes: days.map(([id, after]) => node(id, after, 'BackHospital')) })

test.each([
  [
    'loses the later return that is moved, though he had the first one',
    returns(['late', 60]),
    'Done' as const,
    `${late('林半夏')}\n${check(`林半夏（${day(265)}）`)}`,
  ],
  [
    'is not asked again to a return that takes the place of another one',
    returns(['first', 365]),
    'Done' as const,
    `若同步，林半夏已收到的任务改期后不会重发。\n${check(`林半夏（${day(265)}）`)}`,
  ],
  [
    'is not asked again to the return that he has missed',
    returns(['first', 130]),
    'UnDone' as const,
    `若同步，林半夏已收到的任务改期后不会重发。\n${check(`林半夏（${day(265)}）`)}`,
  ],
  [
    'keeps his return if another one comes too late',
    returns(['first', 30], ['late', 365], ['new', 60]),
    'Done' as const,
    late('林半夏'),
  ],
])('a patient %s', (_, edited, execStatus, effect) => {
  const team = returns(['first', 30], ['late', 365])
  const own = expectedNodes(team.planNodes, `${day(-100)} 00:00:00`)
  const [first] = own[0]?.managementPlanPatientTasks ?? []
  Object.assign(first ?? {}, { execStatus })
  const question = carryOverQuestion([run('林半夏', 100)], team, edited, new Map([['林半夏', own]]))
  expect(question.split('。\n').slice(1).join('。\n')).toBe(effect)
})

test.each([
  ['moved it', returns(['first', 42], ['late', 365]), returns(['first', 42], ['late', 60])],
  ['put it in the place of the later one', returns(['first', 365]), returns(['first', 365])],
])(
  'a patient who had his first return before an earlier edit %s, may lose the later one by any edit',
  (_, stored, edited) => {
    const own = expectedNodes(returns(['first', 30], ['late', 365]).planNodes, `${day(-100)} 00:00:00`)
    Object.assign(own[0]?.managementPlanPatientTasks?.[0] ?? {}, { execStatus: 'Done' })
    const question = carryOverQuestion([run('林半夏', 100)], stored, edited, new Map([['林半夏', own]]))
    expect(question).toContain(`${differ('林半夏')}\n${check(`林半夏（${day(265)}）`)}`)
  },
)

test('a move that is taken back before any patient got it changes nobody', () => {
  expect(carryOverQuestion(runs, moved(14, 42), before, new Map(asPlanned))).toBe(AS_EVER)
})
