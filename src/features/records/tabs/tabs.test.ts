import { enableAutoUnmount, flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { Component } from 'vue'
import { request } from '@/common/server/httpClient'
import { storage } from '@/common/storage'
import { openPage } from '@/runtime/navigation'
import type { RecordHost } from '../host'
import { diagnoses, fields, labItem, node, panel, record } from '../testTrees'
import CourseRecordList from '../unused/CourseRecordList.vue'
import MarkerResults from '../unused/MarkerResults.vue'
import DiagnoseTab from './DiagnoseTab.vue'
import GeneTab from './GeneTab.vue'
import HistoryTab from './HistoryTab.vue'
import InspectTab from './InspectTab.vue'
import PatientReportTab from './PatientReportTab.vue'
import ScaleTab from './ScaleTab.vue'
import { caseFileHost, doctorHost, fakePage, requestedPaths, show, tap } from './testHosts'
import TreatmentTab from './TreatmentTab.vue'
import UploadsTab from './UploadsTab.vue'

vi.mock('@/common/server/httpClient')
vi.mock('@/common/server/write')
vi.mock('@/runtime/navigation')
enableAutoUnmount(afterEach)
beforeEach(() => {
  vi.clearAllMocks()
  storage.remove('modality')
})

const diagnosis = record('a', [diagnoses('肺癌', '肺炎')])
const surgery = record('a', [node('手术', fields({ 名称: '肺叶切除' }))])
const blood = (id: string) => record(id, [panel('血常规', labItem('白细胞（WBC）', 5, '×10^9/L'))])

test.each<[Component, RecordHost, object, string, string]>([
  [DiagnoseTab, doctorHost, diagnosis, 'list', 'patient/recorddetail/detail?id=a&patientId=p'],
  [
    TreatmentTab,
    { ...doctorHost, mdt: true },
    surgery,
    'mdt/list',
    'patient/recorddetail/detail?id=a&patientId=p',
  ],
  [InspectTab, caseFileHost(), blood('a'), 'listForMeeting', 'patient/recorddetail/detail?id=a'],
  [
    GeneTab,
    { role: 'dataManager', patientId: 'p' },
    diagnosis,
    'list',
    'dataManage/recorddetail/geneDetail?id=a',
  ],
  [GeneTab, caseFileHost(), { id: 'a' }, 'listForMeeting', 'patient/recorddetail/geneDetail?id=a'],
])('tab %# loads and opens records as its host says', async (view, host, row, path, address) => {
  await tap(await show(view, { host }, [row]), '查看详情')
  expect(requestedPaths()[0]).toBe(`/patient/medical-record/${path}`)
  expect(openPage).toHaveBeenCalledExactlyOnceWith(`/pages/${address}`)
})

test.each([DiagnoseTab, GeneTab, InspectTab])('tab %# names an undated sheet by its upload', async (view) => {
  const days = ['2025-03-04', '2025-03-02']
  const undated = days.map((day) => ({
    ...diagnosis,
    diagnosisTime: undefined,
    createTime: `${day} 09:00:00`,
  }))
  const text = (await show(view, { host: doctorHost }, undated)).text()
  for (const day of days) expect(text).toContain(`日期未识别（${day}上传）`)
})

test("one patient's records never stay for another", async () => {
  const tab = await show(DiagnoseTab, { host: doctorHost }, [diagnosis])
  vi.mocked(request).mockResolvedValue({ success: false } as never)
  await tab.setProps({ host: { ...doctorHost, patientId: 'other' } })
  await flushPromises()
  expect(tab.text()).not.toContain('肺癌')
  expect(tab.text()).toContain('重新加载')
})

test("a day's tick moves its usable records together, and only those", async () => {
  const host = caseFileHost('a', 'elsewhere')
  const refused = { ...diagnosis, isExportForMeeting: false }
  const records = [
    diagnosis,
    { ...diagnosis, id: 'b' },
    { ...refused, id: 'c' },
    { ...refused, id: 'd', diagnosisTime: '2024-01-01' },
  ]
  const tab = await show(DiagnoseTab, { host }, records)
  expect(tab.findAll('[role=checkbox]').map((box) => box.attributes('aria-checked'))).toEqual(['true'])

  await tap(tab, '2025-03-01')
  expect(host.selection.idList).toEqual(['a', 'elsewhere', 'b'])
  await tap(tab, '2025-03-01')
  expect(host.selection.idList).toEqual(['elsewhere'])
  await tab.get('[aria-label=为何不可选]').trigger('click')
  expect(tab.text()).toContain('暂无病例使用权限')
})

test('the case file keeps the form and the records of each lab sheet', async () => {
  const host = caseFileHost('a', 'b')
  const tab = await show(InspectTab, { host }, [blood('a'), blood('b')])
  await tap(tab, '2025-03-01')
  await tab.findAll('[role=radiogroup] input, [role=radio]').at(1)?.trigger('click')
  expect(host.selection.idList).toEqual(['b'])
  expect(storage.get('modality')).toEqual({ 血常规: { idList: ['b'], genDataType: 'Chart' } })
})

test('the case file starts with a kind of treatment that the patient has had', async () => {
  const tab = await show(TreatmentTab, { host: caseFileHost('a') }, [surgery])
  expect(tab.text()).toContain('肺叶切除')
})

test('the warning ranges are asked anew when the page returns', async () => {
  await show(InspectTab, { host: doctorHost }, [blood('a')])
  vi.mocked(request).mockResolvedValue({ success: true, list: [blood('a')] } as never)
  for (const visible of [false, true]) {
    fakePage.visible = visible
    await flushPromises()
  }
  expect(requestedPaths().filter((path) => path === '/earlyWarningSetting/indicators')).toHaveLength(2)
})

test('filled forms show by day as reports, and by form with their scores', async () => {
  const form = { title: '甲-乙', indications: ['皮疹', '瘙痒'] }
  const formInput = [{ type: 'CheckBox', selectItems: [{ value: '轻' }, { value: '重', selected: true }] }]
  const copies = [
    { id: 'a', form, formType: 'CommonScale', formScore: 12, createTime: '2025-03-02 09:00:00', formInput },
    { id: 'b', form, formType: 'Questionnaire', formScore: 3, createTime: '2025-03-02 08:00:00' },
    { id: 'c', form, formType: 'CommonScale', formScore: 0, createTime: '2025-03-01 08:00:00' },
  ]
  const nodes = async (view: Component) =>
    (await show(view, { host: doctorHost }, copies))
      .findAll('li')
      .map((item) => item.text().replace(/\s|查看详情/g, ''))
  expect(await nodes(ScaleTab)).toEqual(['甲-乙量表2025-03-0212分2025-03-01', '甲-乙问卷2025-03-02'])
  expect((await nodes(PatientReportTab))[0]).toBe('2025-03-02症状：皮疹瘙痒描述：重症状：皮疹瘙痒描述：')
})

const upload = (id: string, count: number) => ({
  id,
  attachment: Array.from({ length: count }, (_, page) => ({ type: 'Picture', picture: `/${page}.png` })),
})

test('an upload of more than four files starts folded', async () => {
  const tab = await show(UploadsTab, { host: doctorHost }, [upload('a', 4), upload('b', 6)])
  const tiles = () => tab.findAll('li').map((item) => [item.findAll('img').length, item.text()])
  expect(tiles()).toEqual([
    [4, ''],
    [4, '展开'],
  ])
  await tap(tab, '展开')
  expect(tiles()[1]).toEqual([6, '收起'])
})

test('the history card marks the upload of a chat message and scrolls to it', async () => {
  const scroll = vi.spyOn(Element.prototype, 'scrollIntoView')
  const props = { patientId: 'p', source: 'case', caseId: 'b' }
  const tab = await show(HistoryTab, props, [upload('a', 1), upload('b', 1)], {
    pastMedicalHistory: '高血压#糖尿病',
  })
  expect(tab.findAll('dd').map((value) => value.text())).toEqual([
    '高血压、糖尿病',
    '未填写',
    '未填写',
    '未填写',
  ])
  expect(scroll.mock.contexts).toEqual([tab.get('li:nth-child(2) [aria-current=true]').element])
})

test('the marker view and the plain record list open their records', async () => {
  const method = node('检测方法', { controlType: 'MultiBlock' }, [
    node('项', fields({ 选择标志物: 'TNB', 定量结果: 3 })),
  ])
  const list = [record('a', [node('生物标志物', [method])])]
  const markers = await show(MarkerResults, { host: doctorHost, list })
  expect(markers.get('chart-frame-stub').attributes('label')).toBe('TNB趋势图')
  await tap(markers, '详细')
  expect(markers.text()).toContain('标志物TNB定量结果3.00')
  await tap(await show(CourseRecordList, { list }), '查看详情')
  expect(openPage).toHaveBeenCalledExactlyOnceWith('/pages/patient/recorddetail/detail?id=a')
})

test("the markers' form in a case file is kept with the gene module", async () => {
  const modules = [{ type: 'Diagnose' }, { type: 'BioMarker', genDataType: 'ChartAndData' }]
  storage.set('caseModuleLists', { caseModuleLists: modules as never, content: '目标' })
  const markers = await show(MarkerResults, { host: caseFileHost(), list: [] })
  await markers.findAll('[role=radio]').at(-1)?.trigger('click')
  expect(storage.get('caseModuleLists')).toEqual({
    caseModuleLists: [{ type: 'Diagnose' }, { type: 'BioMarker', genDataType: 'Data' }],
    content: '目标',
  })
})
