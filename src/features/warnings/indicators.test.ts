import { expect, test } from 'vitest'
import { judge } from './indicators'

test('a panel of blood may shorten the name of an indicator; in urine the short one is something else', () => {
  const range = {
    keyIndicators: '白细胞',
    shortKeyIndicators: 'WBC',
    unit: '×10^9/L',
    earlyWarningSettingType: 'System',
  }
  const flagIn = (inPanel: boolean, value: string, unit: string) =>
    judge({ title: '白细胞', value, unit, inPanel }, [{ ...range, minNormalValue: 3.5, maxNormalValue: 9.5 }])
      .flag
  expect(flagIn(true, '3', '×10^9/L')).toBe('low')
  expect(flagIn(false, '3', '/μL')).toBe('unclear')
  expect(flagIn(false, '阴性', '')).toBeUndefined()
})

test("the team's limits count for 血小板计数, also where the report leaves out the abbreviation", () => {
  const indicator = { keyIndicators: '血小板计数', shortKeyIndicators: 'PLT', unit: '×10^9/L' }
  const limits = {
    ...indicator,
    minNormalValue: 160,
    maxNormalValue: 350,
    earlyWarningSettingType: 'Patient',
  }
  const ownRange = { from: 125, to: 350, unit: '×10^9/L' }
  const result = { title: '血小板计数', value: '130', unit: '×10^9/L', ownRange, inPanel: true }
  expect(judge(result, [limits])).toEqual({ flag: 'low', markedBy: limits })
})
