import { expect, it } from 'vitest'
import { caseLines, checkLines, evaluationLines, linesWithoutAge } from './cardLines'
import { columnsOf } from './newsTable'
import { asksForDay, BACK_TO_HOSPITAL, createReasonBook } from './reasons'

it('cards cope with missing fields', () => {
  expect(Object.values(evaluationLines({ lastTreatmentName: '化疗' }))).toEqual(['  化疗', '无', '无'])
  expect(Object.values(checkLines({ displayName: '超期' }))).toEqual(['无', '无'])
  expect(caseLines({ caseId: '1', caseCode: 'A1' }, true)['所属项目：']).toBe('A1---')
})

it('a to-do is the same as long as its card says the same, however long ago that was', () => {
  const stated = (descTypeDesc: string) => linesWithoutAge(evaluationLines({ descTypeDesc }))
  expect(stated('患者6分钟前已上传报告')).toEqual(stated('患者刚刚已上传报告'))
  expect(stated('已3天未评价')).not.toEqual(stated('已上传报告'))
})

it("a row's reasons stay in force for its tab, its explanation does not", () => {
  const reasonsFor = createReasonBook()
  const options = [{ name: '稍后', code: 'Later', info: '再次核查' }]
  expect(reasonsFor('dataInspect', {}).list).toEqual([])
  expect(reasonsFor('dataInspect', { exeDataJson: { options } }).explanation).toEqual(['再次核查'])
  expect(reasonsFor('dataInspect', {})).toEqual({ list: options, explanation: [] })
  expect(reasonsFor('evaluation', {}).list[0]?.code).toBe('Arrived')
  const needsDay = (targetType: string) => asksForDay(reasonsFor('managementPlan', { targetType }).list, 0)
  expect([needsDay('ManagementPlan'), needsDay(BACK_TO_HOSPITAL)]).toEqual([true, false])
})

it.each([
  [
    ['病例编号', 'patientId', '长'],
    [180, 510],
  ],
  [
    ['空', '中', '长'],
    [200, 240, 660],
  ],
])('the columns %o are %o wide', (headers, widths) => {
  const rows = [{ 中: '字'.repeat(9), 长: '字'.repeat(40) }]
  expect(columnsOf({ headers, rows }).map(({ width }) => width)).toEqual(widths)
})
