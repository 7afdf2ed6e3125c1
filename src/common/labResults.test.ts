import { expect, it } from 'vitest'
import { flagOf } from './labResults'

const WBC = '白细胞（WBC）'
const NORMAL = { minNormalValue: 3.5, maxNormalValue: 9.5, unit: '×10^9/L' }
const MARKER = { minNormalValue: 0, maxNormalValue: 37, unit: 'U/mL' }

it.each([
  [{ title: WBC, value: 3.2, unit: '×10^9/L' }, NORMAL, 'low'],
  [{ title: WBC, value: 3.5, unit: '10^9/L' }, NORMAL, undefined],
  [{ title: WBC, value: '9.6', unit: '×10^9/L' }, NORMAL, 'high'],
  [{ title: WBC, value: 3200, unit: '/mm3' }, NORMAL, 'low'],
  [{ title: WBC, value: 3.2, unit: '×10^9/L' }, { minNormalValue: '3500', unit: '/mm³' }, 'low'],
  [{ title: WBC, value: 0, unit: '/mm³' }, NORMAL, 'low'],
  [{ title: WBC, value: 12, unit: '%' }, NORMAL, undefined],
  [{ value: '>1000', unit: 'U/mL' }, MARKER, 'high'],
  [{ value: '>30', unit: 'U/mL' }, MARKER, undefined],
  [{ value: '<0.1', unit: 'U/mL' }, MARKER, undefined],
  [{ value: '<3', unit: '×10^9/L' }, NORMAL, 'low'],
  [{ value: '阳性', abnormal: true }, undefined, 'abnormal'],
  [{ value: '阴性' }, MARKER, undefined],
])('%o in %o is %s', (result, range, flag) => expect(flagOf(result, range)).toBe(flag))
