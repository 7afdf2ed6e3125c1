import { expect, test } from 'vitest'
import type { ParseNode } from '../api'
import { fieldText, readTree } from '../tree'
import { CR, IR, NA, NE, NED, overallConclusion, PD, PR, SD } from './conclusion'
import {
  withAnswer,
  completeAnswers,
  dayFault,
  formFault,
  formRows,
  progressionPrompt,
  startingForm,
  type EvaluationForm,
  type EvaluationStart,
} from './form'
import { lesionsOf, sectionOf, type Assessment } from './nodes'
import { evaluation, lesion, progression, shortForm, tree, withOlderTitles } from './testEvaluations'
import { currentStage } from './useStages'
import { evaluationModel } from './writer'

const NON_TARGET = [CR, IR, SD, NE, NA, PD]

test.each([
  [CR, [CR, PR, PR, PR, CR, PD]],
  [PR, [PR, PR, PR, PR, PR, PD]],
  [SD, [SD, SD, SD, SD, SD, PD]],
  [NE, [NE, NE, NE, NE, NE, PD]],
  [NA, [CR, PR, SD, NE, NED, PD]],
  [PD, [PD, PD, PD, PD, PD, PD]],
])('the overall conclusions for target lesions %s', (targetLesion, expected) => {
  const row = (newTargetLesion: string) =>
    NON_TARGET.map((nonTargetLesion) => overallConclusion({ targetLesion, nonTargetLesion, newTargetLesion }))
  expect(row('无')).toEqual(expected)
  expect(new Set(row('有'))).toEqual(new Set([PD]))
  expect(new Set(row(''))).toEqual(new Set([undefined]))
})

test("the doctor's own conclusion stands until another answer changes", () => {
  const overruled = withAnswer(startingForm(editing(tree())).answers, 'overall', SD)
  const conclusionAfter = (...change: [Assessment, string]) =>
    completeAnswers({ answers: withAnswer(overruled, ...change) }).overall
  expect(conclusionAfter('overall', SD)).toBe(SD)
  expect(conclusionAfter('targetLesion', '未知')).toBe(SD)
  expect(conclusionAfter('newTargetLesion', '有')).toBe(PD)
})

test.each([
  ['2025-03-01', '评估日期不可早于基线评估日期'],
  ['2025-03-02', undefined],
  ['2025-05-01', undefined],
  ['2025-05-02', '评估日期不可晚于疾病进展日期'],
  ['2025-06-02', '选择时间不能大于当前时间'],
])('the day %s', (day, fault) => {
  const stage = { baseline: evaluation(tree()), endTime: '2025-05-01 00:00:00' }
  expect(dayFault(day, { stage }, '2025-06-01')).toBe(fault)
  const ending = evaluation(progression(), { diagnosisTime: '2025-05-01' })
  const isRefused = fault && !fault.includes('疾病进展')
  expect(dayFault(day, { stage, edited: ending }, '2025-06-01')).toBe(isRefused ? fault : undefined)
})

function editing(root: ParseNode, stage = {}): EvaluationStart {
  return { patientId: 'p', stage, root, edited: evaluation(root) }
}

function written(start: EvaluationStart, changes: Partial<EvaluationForm> = {}, answers = {}) {
  const form = { ...startingForm(start), ...changes }
  return readTree(evaluationModel(start, { ...form, answers: { ...form.answers, ...answers } }, 't'))[0]
}

const newLesions = (root?: ParseNode) =>
  lesionsOf(sectionOf(root, 'newTargetLesion')).map(
    ({ children }) => `${children?.[0]?.value} ${children?.[1]?.value}`,
  )

test.each([progression(), withOlderTitles(progression())])(
  'an edit changes only what was edited (%#)',
  (root) => {
    expect(written(editing(root))).toEqual(root)
    const expected = JSON.stringify(root).replace('2025-03-01', '2025-03-05').replace(PR, SD)
    expect(written(editing(root), { day: '2025-03-05' }, { targetLesion: SD })).toEqual(JSON.parse(expected))
  },
)

test.each<[string, ParseNode, string[][], string, string[]]>([
  [
    'one goes, one comes',
    progression(),
    [
      ['肝', '右叶'],
      ['骨', 'L1-L2'],
    ],
    '有',
    ['肝,右叶 14', '肝,右叶 11', '骨,L1-L2 '],
  ],
  ['every chip removed', progression(), [], '有', [' ']],
  ['none after all', progression(), [['脑']], '无', [' ']],
  [
    'a measured one has no position',
    tree({ hasNew: '有', fresh: [lesion([], 7)] }),
    [['脑']],
    '有',
    [' 7', '脑 '],
  ],
  [
    'only that one is left',
    tree({ hasNew: '有', fresh: [lesion([], 7), lesion(['脑'], 9)] }),
    [],
    '有',
    [' 7'],
  ],
  ['a diameter was left under 无', tree({ fresh: [lesion([], 14)] }), [['脑']], '有', ['脑 ']],
])('new lesions when %s', (_, root, positions, newTargetLesion, expected) => {
  expect(newLesions(written(editing(root), { positions }, { newTargetLesion }))).toEqual(expected)
})

test.each([
  ['one more comes', ['肝', '脑', '肺', '骨'], '35'],
  ['one goes', ['肝', '脑'], '14.3'],
  ['those left are in two units', ['肝', '肺'], ''],
  ['none that is left was measured', ['骨'], ''],
])('the sum of the new lesions when %s', (_, sites, expected) => {
  const fresh = [lesion(['肝'], 5.1), lesion(['脑'], 9.2), lesion(['肺'], 2, { units: ['cm'] })]
  const start = editing(tree({ hasNew: '有', fresh, newSum: 35 }))
  const root = written(start, { positions: sites.map((site) => [site]) })
  expect(fieldText(sectionOf(root, 'newTargetLesion'), '新病灶直径总和')).toBe(expected)
})

test("an addition takes the baseline's layout and ids, but none of its findings", () => {
  const root = tree({ target: [lesion(['肺'], 12), lesion(['肝'], 8)], overall: '' })
  const start = {
    patientId: 'p',
    root,
    stage: { stage: 's', baseline: evaluation(root, { currentVersion: '3' }) },
  }
  const form = { ...startingForm(start), day: '2025-03-05' }
  expect(formFault(form)?.text).toBe('请先选择靶病灶评估')
  const model = evaluationModel(start, form, 't')
  expect(model).toMatchObject({
    parseTemplateId: 'e',
    currentVersion: '3',
    dataVersion: 'Second',
    stage: 's',
  })
  expect(model.id).toBeUndefined()
  expect(model.parseResult).not.toMatch(/"value":(\d|"存在")/)
  expect(lesionsOf(sectionOf(readTree(model)[0], 'targetLesion'))).toHaveLength(1)
})

test('lesions that the baseline lacks are not asked about, and saved as not applicable', () => {
  const root = tree({ target: [] })
  const start = { patientId: 'p', root, stage: { baseline: evaluation(root) } }
  expect(formRows(start).map(({ title }) => title)).not.toContain('靶病灶评估')
  expect(sectionOf(written(start), 'targetLesion')?.children?.[0]?.value).toBe(NA)
})

test('the short form cannot be saved', () => {
  expect(formFault(startingForm(editing(shortForm())))?.text).toBe('请先选择非靶病灶评估')
})

test('the present line of treatment is the one that began last', () => {
  const stages = [['一', '2025-01-01'], ['三', '2025-07-01'], ['二', '2025-05-01 00:00:00'], ['无']].map(
    ([stage, startTime]) => ({ stage, startTime }),
  )
  const on = (day: string) => currentStage(stages, day).stage
  expect([on('2025-04-30'), on('2025-05-01'), on('2025-08-01')]).toEqual(['一', '二', '三'])
})

test.each([
  [PD, SD, '2025-03-01', '继续'],
  [PD, PD, '2025-03-01', undefined],
  [SD, PD, '2025-05-01', '仍要添加'],
  [SD, PD, undefined, undefined],
])('from %s to %s in a stage that ended on %s', (before, overall, endTime, goOn) => {
  const start = editing(tree({ overall: before }), { endTime })
  const form = startingForm(start)
  expect(progressionPrompt(start, { ...form, answers: { ...form.answers, overall } })?.cancelText).toBe(goOn)
})
