import { describe, expect, it } from 'vitest'
import { flagOf, printedRange, readResult, type LabResult } from './labResults'

const WBC = '白细胞（WBC）'
const BLOOD = { title: WBC, unit: '×10^9/L' }
const MARKER = { title: '糖类抗原19-9（CA19-9）', unit: 'U/mL' }
const NORMAL = { minNormalValue: 3.5, maxNormalValue: 9.5, unit: '×10^9/L' }
const MOST = { minNormalValue: 0, maxNormalValue: 37, unit: 'U/mL' }
const HB = { minNormalValue: 115, maxNormalValue: 150, unit: 'g/L' }

/** Spellings of units, each with the amount that is written in them, and the same amount on the scale of a range. */
// prettier-ignore
it.each([
  [WBC, '×10^9/L', 0.8, {
    0.8: ['10⁹/L', '*10^9/L', 'X10^9/L', '10*9/L', '10^9/I', '10E+9/L', '10 9/L', '109/L', '10^9个/L', '×１０^９／L',
      '×10<sup>9</sup>/L', '(10^9/L)', 'G/L', 'Giga/L', '/nL', '10^3/μL', '×10³/uL', 'K/µL', '×10^3/mm^3', '×1000/μL', '10^3/mcL'],
    0.08: ['10^4/μL', '万/μL'],
    800: ['/mm³', '个/mm³', 'mm3', 'cells/μL'],
  }],
  ['红细胞（RBC）', '×10^12/L', 1.6, { 1.6: ['10¹²/L', 'T/L', 'M/uL', '百万/mm³'] }],
  ['血红蛋白（Hb）', 'g/L', 52, { 52: ['G/L', 'g／I', 'g.L-1'], 5.2: ['g/dL', 'gm/dl', 'g%', 'g/100ml'], 3.227: ['mmol/L'] }],
  ['谷丙转氨酶（ALT）', 'U/L', 880, { 880: ['iu/l', 'lU/L', 'units/L'], 14.667: ['μkat/L'] }],
  ['促甲状腺激素（TSH）', 'μlU/ml', 48, { 48: ['μIU/mL', 'uU/ml', 'mIU/L', 'mlU/L'] }],
  ['肌酐（Cre）', 'μmol/L', 612, { 612: ['Umol/L', 'µmoI／L', 'umo1/1', 'μM'], 6.922: ['mg/dl', 'mg%'], 0.612: ['mmol/L'] }],
  ['钙（Ca）', 'mmol/L', 3.6, { 7.2: ['mEq/L'], 14.43: ['mg/dL'] }],
  ['甲胎蛋白（AFP）', 'ng/mL', 1210, { 1000: ['IU/mL'] }],
  ['D二聚体（D_D或DD）', 'ug/mL', 9.5, { 9.5: ['mg/L FEU', 'μg/ml(FEU)'], 4.75: ['mg/L DDU'], 9500: ['ng/mL'] }],
  ['肾小球滤过率（eGFR）', 'mL/min/1.73m²', 14, { 14: ['ml/min/1.73m2', 'mL/(min·1.73m²)', 'ml/min/1.73㎡'] }],
  ['凝血酶原时间（PT）', 's', 48, { 48: ['S', 'Sec', '秒'] }],
  ['国际标准化比值（INR）', '', 6.2, { 6.2: ['INR', '-', 'ratio'] }],
])('reads every unit of %s in %s', (title, scale, amount, spellings) => {
  for (const [value, units] of Object.entries(spellings))
    for (const unit of units) {
      const read = readResult({ title, value, unit }, scale).amount ?? NaN
      expect(Math.abs(read / amount - 1), unit).toBeLessThan(0.001)
    }
})

// prettier-ignore
it.each<[number | string | undefined, (number | string)[]]>([
  [1200, [1200, ' 1200.00 ', '1.2E3', '1,200', '1，200', '１２００', '1200 U/mL ↑', '1.2 kU/mL']],
  [12.5, ['12,5', '12．5']],
  ['above 1000', ['>1000', '＞1,000', '>=1000', '≧1000', '》1000', '大于1000', '&gt;1000 H']],
  [undefined, ['3～5', '3-5', '1:320', '12OO', '1.200,50', '3+', '溶血', '/', '']],
])('reads %s from %j', (expected, values) => {
  for (const value of values) {
    const { amount, beyond } = readResult({ ...MARKER, value }, MARKER.unit)
    expect(beyond ? `${beyond} ${amount}` : amount, String(value)).toBe(expected)
  }
})

describe('flags', () => {
  // prettier-ignore
  it.each<[string, LabResult, string[], object?]>([
    ['low', BLOOD, ['3.4', '3.4（3.5～9.5）', '<3', '小于0.5', '3200 /mm³', '低于检测下限'], NORMAL],
    ['none', BLOOD, ['3.5', '9.5', '9.5 N'], NORMAL],
    ['high', BLOOD, ['9.6', '>9.5', '>1000'], NORMAL],
    ['high', MARKER, ['38', '>1000'], MOST],
    ['none', MARKER, ['<0.01', '<0.01↓', '低于检测下限', '阴性', '(-)', 'NEG', '阴性(0.05)', '未见', '<检出限'], MOST],
    ['unclear', MARKER, ['>30', '<50', '3-5', '溶血', '待复查', 'N/A', '---', '12 %'], MOST],
    ['abnormal', MARKER, ['阳性', '弱阳性', '(+)', '3+', '+-', 'POS', '检出', '阳性 1:320', '危急值'], MOST],
    // A unit that was left out may be any.
    ['unclear', { title: '血红蛋白（Hb）' }, ['13.1'], HB],
    ['none', { title: '血红蛋白（Hb）' }, ['13.1 g/dL'], HB],
    // Of this unit the power of ten was lost.
    ['unclear', { title: WBC, unit: '/L' }, ['5.2'], NORMAL],
    // It shares a name with calcium, not its weight.
    ['unclear', { title: '降钙素', unit: 'pmol/L' }, ['2'], { maxNormalValue: 10, unit: 'pg/mL' }],
    ['unclear', { title: 'HBV-DNA', unit: 'IU/mL' }, ['低于检测下限', '小于最低检出限']],
    // Without a range, the laboratory's own mark counts.
    ['high', MARKER, ['12↑', '12 H', 'H 12', '12（高）', '12 偏高', '12 ▲']],
    ['low', BLOOD, ['12 L', 'L 12', '12(低)']],
    ['abnormal', MARKER, ['12*', '*12', '12!', '12 危急值']],
    ['unclear', { title: '用力肺活量(FVC)', unit: 'L' }, ['2.4', '2.4 L']],
    ['unclear', { title: 'FEV1' }, ['2.4L']],
  ])('%s: %o %j', (flag, result, values, range) => {
    for (const value of values) expect(flagOf({ ...result, value }, range) ?? 'none', value).toBe(flag)
  })

  // prettier-ignore
  it.each([
    ['high', ['偏高', '升高', '↑', 'HH', '高于正常']],
    ['low', ['偏低', '低', 'L', '低于正常']],
    ['abnormal', ['结果异常', '危急', '弱阳性', '+', '+2', '超出范围', 'abnormal', '不正常', '不在正常范围', '上叶异常，下叶未见异常', '无法排除异常', '未排除阳性']],
    ['none', ['正常', 'N', '阴性', '无异常', '非异常', '未见其他异常', '未检出异常', '无明显升高']],
    ['unclear', ['', '--', '未做']],
  ])('%s by the words %j', (flag, words) => {
    for (const word of words) expect(flagOf({ value: 19.4, unit: 'g/L', word }) ?? 'none', word).toBe(flag)
  })

  it('goes by the range that the report prints, if there is no other', () => {
    const flags = {
      high: [
        '7-16',
        '7.0～16.0 g/L',
        '700--1600 mg/dL',
        '参考值：7~16',
        '正常参考值7-16',
        '（7-16）',
        '小于16',
        '~16',
      ],
      low: ['≥20', '20-', '1,000-2,000'],
      none: ['<20', '7~'],
      unclear: ['见说明', '7', '7.1.6-9', '<1:100', '7-16（男）'],
    }
    for (const [flag, ranges] of Object.entries(flags))
      for (const text of ranges) {
        const result = { value: 19.4, unit: 'g/L', ownRange: printedRange(text, 'g/L') }
        expect(flagOf(result) ?? 'none', text).toBe(flag)
        if (flag === 'high') expect(flagOf({ ...result, word: '正常' }), text).toBe(flag)
      }
    expect(flagOf({ ...BLOOD, value: 4, ownRange: printedRange('5-9', BLOOD.unit) }, NORMAL)).toBeUndefined()
  })
})
