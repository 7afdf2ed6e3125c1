import { expect, test } from 'vitest'
import { record } from '../testTrees'
import { baselineSummary, evaluationCards } from './cards'
import { PD, PR, SD } from './conclusion'
import { evaluationDetail } from './detail'
import { evaluation, lesion, progression, shortForm, tree, withOlderTitles } from './testEvaluations'

const pictures = (...urls: string[]) => urls.map((imageUrl) => ({ imageUrl }))

test.each([
  ['positions', progression(), [PR, SD, '肝-右叶, 肝-右叶, 脑', PD]],
  ['new lesions without a position', tree({ hasNew: '有' }), [PR, SD, '有', PR]],
  ['lesions left over under 无', tree({ fresh: [lesion(['脑'], 9)] }), [PR, SD, '无', PR]],
  ['open answers', tree({ hasNew: '', overall: '' }), [PR, SD, '未评估', '未评估']],
  ['the short form', shortForm(), [SD]],
])('a card reads %s', (_, root, values) => {
  expect(evaluationCards([evaluation(root)])[0]?.lines.map(({ value }) => value)).toEqual(values)
})

test('a card keeps its own record after one without a tree, and takes three pictures', () => {
  const evaluateImage = { newTargetLesion: pictures('c', 'd'), targetLesion: pictures('a', 'b') }
  expect(evaluationCards([record('empty', []), evaluation(tree(), { evaluateImage })])).toMatchObject([
    { record: { id: 'empty' }, lines: [] },
    { record: { id: 'e' }, totalConclusion: PR, pictures: ['a', 'b', 'c'] },
  ])
})

test('older titles read like the present ones', () => {
  const [present, older] = [progression(), withOlderTitles(progression())].map((root) => {
    const stored = evaluation(root)
    return [evaluationCards([stored])[0]?.lines, baselineSummary(stored), evaluationDetail(stored)]
  })
  expect(older).toEqual(present)
  expect(older?.[1]).toEqual([
    { title: '靶病灶评估', position: '肺-上叶', diameter: '20mm' },
    { title: '非靶病灶评估', position: '胸膜', diameter: '' },
  ])
})

const sections = (...args: Parameters<typeof evaluationDetail>) =>
  evaluationDetail(...args).sections.map(({ summary, lesions }) =>
    [summary, ...lesions].map((lines) => lines.map(({ label, value }) => label + value).join(' ')),
  )

test('the detail numbers lesions by their place and gives each its chosen unit', () => {
  const target = [lesion(''), lesion(['肺'], 2, { units: ['mm', 'cm'], unitValue: 'cm' }), lesion('骨', 0)]
  expect(sections(evaluation(tree({ target, fresh: [lesion(['脑'], 9)] })))).toEqual([
    [
      `评估结论：${PR} 直径总和：20mm`,
      '病灶位置2:肺 病灶直径:2cm 评估方法:CT',
      '病灶位置3:骨 病灶直径:0mm 评估方法:',
    ],
    [`评估结论：${SD}`, '病灶位置1:胸膜 病灶状态:存在 评估方法:CT'],
    ['评估结论:无'],
  ])
})

test('the short form has only a conclusion about the target lesions', () => {
  expect(sections(evaluation(shortForm()))).toEqual([[`评估结论：${SD}`], [''], ['']])
})

test('a baseline has no new lesions, and a section without content no pictures', () => {
  expect(sections(evaluation(progression()), true)).toHaveLength(2)
  const broken = { id: 'e', parseResult: '[{', evaluateImage: { targetLesion: pictures('a') } }
  expect(evaluationDetail(broken).sections[0]).toMatchObject({ isEmpty: true, pictures: [] })
})
