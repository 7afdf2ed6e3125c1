import { expect, test } from 'vitest'
import { hasCaseData, startingTab, tabsOf } from './tabs'
import { dataManagerView, doctorView, type PatientPageQuery } from './view'

const transfer = (synchroConfigs?: string) => ({ filter: 'transApply', synchroConfigs })

test.each<[PatientPageQuery, string[], string]>([
  [{ current: '9' }, [], 'Evaluation'],
  [{ current: '0', from: 'rejectList' }, [], 'ManagementPlan'],
  [{ current: '', from: '' }, [], 'TotalPreview'],
  [{ current: '0', source: 'order' }, ['ManagementPlan'], 'TotalPreview'],
  [{ from: 'requestList' }, ['ManagementPlan', 'Evaluation'], 'TotalPreview'],
  [transfer(), ['ManagementPlan', 'Evaluation'], 'TotalPreview'],
  [transfer('PatientTag,ManagementPlan'), ['Evaluation'], 'TotalPreview'],
])('opened with %o, the page drops %o and starts on %s', (query, dropped, start) => {
  const typesOf = (asked: PatientPageQuery) => tabsOf(doctorView(asked, 'team')).map(({ value }) => value)
  expect(typesOf({}).filter((type) => !typesOf(query).includes(type))).toEqual(dropped)
  expect(startingTab(doctorView(query, 'team'))).toBe(start)
})

test('a count of zero is not shown, and gene tests count as biomarkers', () => {
  const counts = { diagnoseCount: 3, inspectCount: 0, bioMarkerCount: 2, scaleCount: 5 }
  const names = tabsOf(dataManagerView({}), counts).map(({ name }) => name)
  expect(names.join(' ')).toBe('病程轴 诊断(3) 检查 基因检测(2) 治疗 疗效评价 原始病历图片(5)')
})

test('a patient with only scales, plans or survival records has no data for a case file', () => {
  expect(hasCaseData({ scaleCount: 1, managementPlanCount: 1, deathCertificateCount: 1 })).toBe(false)
  expect(hasCaseData({ aeRecordCount: 1 })).toBe(true)
})
