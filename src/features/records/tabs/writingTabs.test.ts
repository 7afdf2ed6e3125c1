import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NO_PERMISSION, noteRole } from '@/common/permissions'
import { storage } from '@/common/storage'
import FootAdd from '@/components/buttons/FootAdd.vue'
import { currentPages, openPage } from '@/runtime/navigation'
import { toast } from '@/runtime/toast'
import { SD } from '../evaluations/conclusion'
import EvaluationTab from '../evaluations/EvaluationTab.vue'
import { evaluation, tree } from '../evaluations/testEvaluations'
import SurvivalTab from '../survival/SurvivalTab.vue'
import { fields, node, record } from '../testTrees'
import EvaluationAdd from '../unused/EvaluationAdd.vue'
import { caseFileHost, doctorHost, fakePage, show, tap, writeCalls } from './testHosts'

vi.mock('@/common/server/httpClient')
vi.mock('@/common/server/write')
vi.mock('@/runtime/navigation')
enableAutoUnmount(afterEach)
beforeEach(() => {
  vi.clearAllMocks()
  vi.mocked(currentPages).mockReturnValue([fakePage])
  fakePage.team = 't'
  noteRole('t', { role: ['Admin'] })
  storage.set('userPlatform', { teamPermissionEnumList: ['AddPatient'] })
})

const dataManager = { role: 'dataManager', patientId: 'p', teamId: 'd' }

/** The one reply stands for the stages and for the evaluations. */
const inStage = (rest = {}) => [{ ...evaluation(tree(), rest), stage: 's', stageDesc: '一线' }]

test.each([
  [doctorHost, {}, '详情编辑删除', true],
  [doctorHost, { mpPlatform: true }, '详情', true],
  [{ ...doctorHost, status: 'Transfer' }, {}, '详情', false],
  [{ ...doctorHost, source: 'order' }, {}, '详情编辑删除', false],
  [{ ...dataManager, status: 'UnBind' }, { mpPlatform: true }, '详情编辑删除', true],
])('evaluation tab %# offers what its host allows', async (host, rest, menu, adds) => {
  const tab = await show(EvaluationTab, { host }, inStage(rest))
  const { list } = tab.getComponent({ name: 'QmPopup' }).props() as { list: { label: string }[] }
  expect(list.map(({ label }) => label).join('')).toBe(menu)
  expect(tab.findComponent(FootAdd).exists()).toBe(adds)
})

test('a doctor without the right is told so; a data manager gets the own editor and team', async () => {
  noteRole('t', { role: ['Doctor'] })
  await tap(await show(EvaluationTab, { host: doctorHost }), '添加疗效评价')
  expect(toast.value?.text).toBe(NO_PERMISSION)
  fakePage.team = 'd'
  await tap(await show(EvaluationTab, { host: dataManager }), '添加疗效评价')
  expect(openPage).toHaveBeenCalledExactlyOnceWith(
    '/pages/dataManage/evaluation-edit?patientId=p&teamId=d&type=add&id=',
  )
})

const survival = (id: string, 生存状态: string) => record(id, [node('死亡记录', fields({ 生存状态 }))])

test.each([
  [EvaluationTab, [record('a', []), record('b', [tree()]), record('c', [tree()])]],
  [SurvivalTab, [record('a', []), survival('b', '生存中'), survival('c', '已死亡')]],
])('in a case file, every record of tab %# has its own tick', async (view, records) => {
  const host = caseFileHost('a', 'b', 'c')
  const ticks = (await show(view, { host }, records)).findAll('[role=checkbox]')
  await ticks[1]?.trigger('click')
  await ticks[0]?.trigger('click')
  expect(host.selection.idList).toEqual(['c'])
})

test('a case file never presents a living patient as dead', async () => {
  expect((await show(SurvivalTab, { host: caseFileHost() }, [survival('a', '生存中')])).text()).not.toContain(
    '死亡',
  )
  await tap(await show(SurvivalTab, { host: caseFileHost() }), '生存')
  expect(storage.get('isDeathCheck')).toBe(true)
})

test('a data manager may add a death only once', async () => {
  const offers = async (records: object[], props = {}) =>
    (await show(SurvivalTab, { host: dataManager, ...props }, records)).findComponent(FootAdd).exists()
  expect([await offers([]), await offers([survival('a', '已死亡')])]).toEqual([true, false])
  expect(await offers([], { canSetStatus: false })).toBe(false)
})

test('the evaluation sheet saves an edit with its pictures untouched', async () => {
  const evaluateImage = { targetLesion: [{ imageUrl: 'a' }] }
  const edited = evaluation(tree())
  const stored = { ...edited, evaluateImage }
  const sheet = await show(EvaluationAdd, { patientId: 'p', stage: {}, edited }, [], stored)
  await sheet.get('[aria-label=说明]').trigger('click')
  await tap(sheet, SD)
  await tap(sheet, '确定')
  await flushPromises()
  expect(writeCalls().at(-1)?.slice(0, 2)).toMatchObject([
    '/patient/medical-record/update',
    { model: { evaluateImage } },
  ])
  await vi.waitFor(() =>
    expect(sheet.emitted()).toMatchObject({ addSuccess: [[]], close: [[]], openBubb: [[]] }),
  )
})
