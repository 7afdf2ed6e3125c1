import { expect, it } from 'vitest'
import { barsOf, growthOf, teamLines, weekOnWeek } from './figures'

it.each([
  [[3, 0, 8, 12], 50, '比上周环比增长50%'],
  [[8, 7], -12.5, '比上周环比减少12.5%'],
  [[8, 8], 0, '与上周持平'],
  [[3, 8, 0, 12], 100, undefined],
  [[3, 8, 12, 0], -100, undefined],
  [[3], 0, undefined],
])('compares the weeks %j', (values, rate, text) => expect(weekOnWeek(values, rate)).toBe(text))

it.each([
  ['[{"value":23},{"value":4}]', { max: 30, divisions: 6 }],
  ['[{"value":0}]', { max: 5, divisions: 1 }],
  ['{', { values: [] }],
])('scales the chart of %s', (growthGraphic, axis) => expect(growthOf({ growthGraphic })).toMatchObject(axis))

it('rounds bars up, and leaves them empty without patients', () => {
  expect(barsOf({ managePatientNum: 40, evalPatientNum: 7 }).map(({ percent }) => percent)).toEqual([
    100, 0, 0, 18,
  ])
  expect(barsOf({ evalPatientNum: 7 }).at(-1)?.percent).toBe(0)
})

it('offers no link to nobody, and no rate without evaluations', () => {
  const lines = teamLines({ noMsgPatientNum: 2, evalPatientRate: 30 }, {})
  expect(lines).toHaveLength(7)
  expect(lines.flatMap(({ patients }) => patients?.skipSource ?? [])).toEqual(['UncommunicatedPatients'])
})
