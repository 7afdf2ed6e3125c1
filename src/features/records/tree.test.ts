import { expect, test } from 'vitest'
import type { HostRole } from './host'
import { diagnosisDays } from './readers/diagnoses'
import { readGeneTest } from './readers/geneTests'
import { inspectGroups } from './readers/inspections'
import { recordRows } from './readers/recordRows'
import { treatmentGroups } from './readers/treatments'
import { picturesOf, readTree } from './tree'

test('a tree keeps its nulls and unknown members, so that an editor can write it back', () => {
  const parseResult = '[{"title":"a","tip":"b","children":[{"value":null,"children":null}]}]'
  expect(JSON.stringify(readTree({ parseResult }))).toBe(parseResult)
})

test.each([undefined, '', '[{"title":', '{}', '"text"', '[]', '[null,3]', '[{"title":"化疗","children":7}]'])(
  'the tree %j shows nothing, but can be unticked in a case file',
  (parseResult) => {
    const broken = { id: 'broken', parseResult }
    const rowCounts = (role: HostRole) =>
      [diagnosisDays, inspectGroups, treatmentGroups].map((read) => read([broken], role).length)
    expect(rowCounts('doctor')).toEqual([0, 0, 0])
    expect(rowCounts('caseFile')).toEqual([1, 1, 1])
    expect(readGeneTest(broken)).toMatchObject({ genes: [], burdens: [] })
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
