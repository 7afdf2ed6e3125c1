import { expect, test } from 'vitest'
import { evaluationCards } from './evaluations/cards'
import { diagnosisDays } from './readers/diagnoses'
import { readGeneTest } from './readers/geneTests'
import { inspectGroups } from './readers/inspections'
import { recordRows } from './readers/recordRows'
import { treatmentGroups } from './readers/treatments'
import { survivalEntries } from './survival/survival'
import { picturesOf, readTree } from './tree'

test('a tree keeps its nulls and unknown members, so that an editor can write it back', () => {
  const parseResult = '[{"title":"a","tip":"b","children":[{"value":null,"children":null}]}]'
  expect(JSON.stringify(readTree({ parseResult }))).toBe(parseResult)
})

test.each([undefined, '', '[{"title":', '{}', '"text"', '[]', '[null,3]', '[{"title":"化疗","children":7}]'])(
  'a record with the tree %j keeps its row',
  (parseResult) => {
    const broken = { id: 'broken', parseResult, diagnosisTime: '2025-03-01' }
    expect(diagnosisDays([broken])).toMatchObject([{ key: '2025-03-01', items: [{ title: '' }] }])
    expect(inspectGroups([broken])).toMatchObject([{ key: '其他', items: [{ record: broken }] }])
    expect(treatmentGroups([broken], 'doctor')).toMatchObject([
      { blocks: [{ itemSubTitle: '2025-03-01', items: [{ note: '内容无法显示' }] }] },
    ])
    expect(evaluationCards([broken])).toMatchObject([{ record: broken, lines: [] }])
    expect(survivalEntries(broken)).toMatchObject([{ day: '2025-03-01', facts: [] }])
    expect(readGeneTest(broken)).toMatchObject({ isReadable: false, genes: [], burdens: [] })
    expect(recordRows(broken)).toEqual([])
  },
)

test.each([
  ['[{"type":"Picture","picture":"a"},{"type":"File","picture":"b"},{"type":"Picture"},null]', ['a']],
  ['{}', []],
  [undefined, []],
])('pictures of %s', (attachment, pictures) => {
  expect(picturesOf({ attachment })).toEqual(pictures)
})
