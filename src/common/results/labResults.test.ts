import { describe, expect, it } from 'vitest'
import { flagOf, onScale, printedRange, readResult, spanOf, type LabResult } from './labResults'
import type { NormalRange } from './labUnits'

const WBC = '白细胞（WBC）'
const BLOOD = { title: WBC, unit: '×10^9/L' }
const MARKER = { title: '糖类抗原19-9（CA19-9）', unit: 'U/mL' }
const POTASSIUM = { title: '钾（K）', unit: 'mmol/L' }
const HB = { title: '血红蛋白（Hb）', unit: 'g/L' }
const NORMAL = { minNormalValue: 3.5, maxNormalValue: 9.5, unit: '×10^9/L' }
const MOST = { minNormalValue: 0, maxNormalValue: 37, unit: 'U/mL' }
const USUAL_K = { minNormalValue: 3.5, maxNormalValue: 5.3, unit: 'mmol/L' }
const USUAL_HB = { minNormalValue: 115, maxNormalValue: 150, unit: 'g/L' }

/** Spellings of units, each with the amount that is written in them, and the same amount on the scale of a range. */
// prettier-ignore
it.each([
  [WBC, '×10^9/L', 0.8, {
    0.8: ['10⁹/L', '*10^9/L', 'X10^9/L', '10*9/L', '10^9/I', '10E+9/L', '10 9/L', '109/L', '10^9个/L', '×１０^９／L',
      '×10<sup>9</sup>/L', '(10^9/L)', 'G/L', 'Giga/L', '/nL', '10^3/μL', '×10³/uL', 'K/µL', '×10^3/mm^3', '×1000/μL', '10^3/mcL', '×10^g/L', '×10°/L', '×10^/L', 'E9/L'],
    0.08: ['10^4/μL', '万/μL'],
    800: ['/mm³', '个/mm³', 'mm3', 'cells/μL'],
  }],
  ['红细胞（RBC）', '×10^12/L', 1.6, { 1.6: ['10¹²/L', 'T/L', 'M/uL', '百万/mm³'] }],
  ['血红蛋白（Hb）', 'g/L', 52, { 52: ['G/L', 'g／I', 'g.L-1', '克/升'], 5.2: ['g/dL', 'gm/dl', 'g%', 'g/100ml'], 3.227: ['mmol/L'] }],
  ['谷丙转氨酶（ALT）', 'U/L', 880, { 880: ['iu/l', 'lU/L', 'units/L'], 14.667: ['μkat/L'] }],
  ['促甲状腺激素（TSH）', 'μlU/ml', 48, { 48: ['μIU/mL', 'uU/ml', 'mIU/L', 'mlU/L'] }],
  ['肌酐（Cre）', 'μmol/L', 612, { 612: ['Umol/L', 'µmoI／L', 'umo1/1', 'μM', 'mcmol/L'], 6.922: ['mg/dl', 'mg%'], 0.612: ['mmol/L'] }],
  ['钙（Ca）', 'mmol/L', 3.6, { 7.2: ['mEq/L'], 14.43: ['mg/dL'] }],
  ['甲胎蛋白（AFP）', 'ng/mL', 1210, { 1000: ['IU/mL'] }],
  ['D二聚体（D_D或DD）', 'ug/mL', 9.5, { 9.5: ['mg/L FEU', 'μg/ml(FEU)'], 4.75: ['mg/L DDU'], 9500: ['ng/mL'] }],
  ['肾小球滤过率（eGFR）', 'mL/min/1.73m²', 14, { 14: ['ml/min/1.73m2', 'mL/(min·1.73m²)', 'ml/min/1.73㎡'] }],
  ['凝血酶原时间（PT）', 's', 48, { 48: ['S', 'Sec', 'secs', '秒'] }],
  ['国际标准化比值（INR）', '', 6.2, { 6.2: ['INR', '-', 'ratio'] }],
])('reads every unit of %s in %s', (title, scale, amount, spellings) => {
  for (const [value, units] of Object.entries(spellings))
    for (const unit of units) {
      const { figure } = readResult({ title, value, unit })
      const read = figure && onScale(figure, { from: 0, to: Infinity, unit: scale }, title)
      expect(Math.abs((read?.to ?? NaN) / amount - 1), unit).toBeLessThan(0.001)
    }
})

// prettier-ignore
it.each<[string, (number | string)[]]>([
  ['1200', [1200, ' 1200.00 ', '1.2E3', '1,200', '1，200', '１２００', '1200 U/mL ↑', '1.2×10^3', '1200(稀释)', '1200 稀释10倍', '1200.']],
  ['12.5', ['12,5', '12．5', '12。5', 'l2.5', '12.5（已复查）', '12.5 [L]', '12.5 H*', '12.5 溶血']],
  ['0.05', ['.05', '0.050']],
  ['1000-Infinity', ['>1000', '＞1,000', '>=1000', '≧1000', '》1000', '大于1000', '&gt;1000 H', '1000+', '1000以上']],
  ['3-5', ['3～5', '3-5']],
  ['none', ['1:320', '12OO', '1.200,50', '3+', '+2', '4.1→7.4', '4.1 复查7.4', '1.2万', '溶血', '/', '']],
])('reads %s from %j', (expected, values) => {
  for (const value of values) {
    const { from, to } = readResult({ ...MARKER, value }).figure ?? {}
    expect(from === undefined ? 'none' : from === to ? `${from}` : `${from}-${to}`, String(value)).toBe(expected)
  }
})

describe('flags', () => {
  // prettier-ignore
  it.each<[string, LabResult, string[], NormalRange?]>([
    ['low', BLOOD, ['3.4', '3.4（3.5～9.5）', '<3', '小于0.5', '3200 /mm³', '0.8 E9/L', '0.8E+9/L', '低于检测下限', '未检出', '2-3', '0.8×10^9', '0.8，已电话通知临床', '0.8、已复查', '0.8 危急值 13:20已报张医生'], NORMAL],
    ['none', BLOOD, ['3.5', '9.5', '9.5 N', '4-5', '4.3 (12.1%)', '4.3*10^9/L'], NORMAL],
    ['high', BLOOD, ['9.6', '>9.5', '>1000'], NORMAL],
    ['unclear', BLOOD, ['12.1% (0.3)', '3-5', '3.5-9.5'], NORMAL],
    ['high', MARKER, ['38', '>1000'], MOST],
    ['none', MARKER, ['<0.01', '<0.01↓', '低于检测下限', '阴性', '(-)', 'NEG', '阴性(0.05)', '未见', '<检出限', '3-5'], MOST],
    ['unclear', MARKER, ['>30', '<50', '30-40', '溶血', '待复查', 'N/A', '---', '12 %'], MOST],
    ['abnormal', MARKER, ['阳性', '弱阳性', '(+)', '3+', '+-', 'POS', '检出', '阳性 1:320', '危急值'], MOST],
    ['high', POTASSIUM, ['7.4 溶血', '7.4 H*', 'HI'], USUAL_K],
    ['low', POTASSIUM, ['L3.2', '3.2(已复查)', '3.2 危急值', '4.1（复查：3.2）', '4.1（更正为3.2）', '4.1（手工复核 3.2）', '4.1(重测3.2)'], USUAL_K],
    ['none', POTASSIUM, ['4.1（复查4.2）', '4.1（12-28 10:30复查 2次）', '4.1（已复查，10:30）', '4.1（更正于12月28日）'], USUAL_K],
    // Nobody is well without platelets.
    ['unclear', BLOOD, ['未见', '阴性', '-'], NORMAL],
    ['none', BLOOD, ['正常', 'N', '未见异常', '未见明显降低'], NORMAL],
    // Blood that does not clot has no short time.
    ['abnormal', { title: '凝血酶原时间', unit: 's' }, ['未检测到凝固', '未检出凝固']],
    ['unclear', { title: '凝血酶原时间', unit: 's' }, ['未见凝固', '未检出'], { minNormalValue: 9.4, maxNormalValue: 12.5, unit: 's' }],
    ['unclear', { title: '凝血酶原时间', unit: 's' }, ['未见凝固']],
    // A unit that was left out may be any.
    ['unclear', { title: HB.title }, ['13.1'], USUAL_HB],
    ['none', { title: HB.title }, ['13.1 g/dL'], USUAL_HB],
    // This unit has lost its power of ten.
    ['unclear', { title: WBC, unit: '/L' }, ['5.2'], NORMAL],
    // Nobody has so little of a salt: its unit was misread. Its number can mark it, but not clear it.
    ['high', { ...POTASSIUM, unit: 'μmol/L' }, ['7.4'], USUAL_K],
    ['unclear', { ...POTASSIUM, unit: 'μmol/L' }, ['4.1'], USUAL_K],
    ['low', { title: WBC, unit: '/μL' }, ['4'], NORMAL],
    // 降钙素 (calcitonin) shares a part of its name with calcium, but not its weight.
    ['unclear', { title: '降钙素', unit: 'pmol/L' }, ['2'], { maxNormalValue: 10, unit: 'pg/mL' }],
    ['none', { title: 'HBV-DNA', unit: 'IU/mL' }, ['低于检测下限', '未检出(最低检出限20IU/mL)']],
    ['unclear', { title: '皮质醇', unit: 'nmol/L' }, ['未检出']],
    // Without a range, the laboratory's own mark counts.
    ['high', MARKER, ['12↑', '12 H', 'H 12', '12（高）', '12 偏高', '12 ▲']],
    ['low', BLOOD, ['12 L', 'L 12', '12(低)']],
    ['abnormal', MARKER, ['12*', '*12', '12!', '12 危急值']],
    ['unclear', { title: '24小时尿量' }, ['2.4L']],
    // In a test for germs, every finding is abnormal.
    ['abnormal', { title: '血培养' }, ['革兰阴性杆菌', '大肠埃希菌(ESBL+)', '无乳链球菌', '鲍曼不动杆菌', '正常菌群及白色念珠菌', '非正常菌群', '8.6h报阳，涂片见G-杆菌', '肺炎克雷伯菌、未检出沙门氏菌']],
    ['none', { title: '血培养' }, ['培养5天无细菌生长', '培养5天，无菌生长', '未检出沙门氏菌、志贺氏菌', '正常菌群生长', '正常口咽部菌群', '未分离到致病菌', '阴性']],
    ['unclear', { title: '血培养' }, ['培养中', '待报告']],
    ['none', { title: 'Rh血型' }, ['阳性', '(+)']],
    ['abnormal', { title: 'Rh血型' }, ['阴性', '-']],
    ['unclear', { title: '血型' }, ['A型 Rh阳性']],
    ['none', { title: '乙肝表面抗体' }, ['阳性', '256 阳性']],
    ['abnormal', { title: '乙肝表面抗原' }, ['阳性', '有反应性']],
  ])('%s: %o %j', (flag, result, values, range) => {
    for (const value of values) expect(flagOf({ ...result, value }, spanOf(range)) ?? 'none', value).toBe(flag)
  })

  // prettier-ignore
  it.each([
    ['high', ['偏高', '升高', '↑', 'HH', '高于正常', '超过正常上限', '未结合胆红素升高', '无机磷升高', '上升', '>正常值', '>=正常值']],
    ['low', ['偏低', '低', 'L', '低于正常', '小于正常', '<正常值', '正常下限以下']],
    ['abnormal', ['结果异常', '危急', '弱阳性', '+', '+2', '超出范围', 'abnormal', '不正常', '不在正常范围', '接近正常', '上叶异常，下叶未见异常', '无法排除异常', '未排除阳性', '微量', '满视野']],
    ['none', ['正常', '≤正常值', '基本正常', '恢复正常', 'N', '阴性', '无异常', '非异常', '未见其他异常', '未检出异常', '未提示异常', '未提示有异常', '无明显升高', '不升高', '未超出参考范围', '未见癌细胞']],
    ['unclear', ['', '--', '未做', '革兰阴性', '非阴性', '正常，待复查']],
  ])('%s by the words %j', (flag, words) => {
    for (const word of words) expect(flagOf({ value: 19.4, unit: 'g/L', word }) ?? 'none', word).toBe(flag)
  })

  it('goes by the range that the report prints', () => {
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
        '0',
        '0-0',
        '<1.6E+01',
      ],
      low: ['≥20', '20-', '1,000-2,000'],
      none: ['<20', '7~', '-3~30', '7一20', '7――20', '7‑20', '7∽20'],
      unclear: ['见说明', '7', '70-16', '7.1.6-9', '<1:100', '7-16（男）'],
    }
    for (const [flag, ranges] of Object.entries(flags))
      for (const text of ranges) {
        const result = { value: 19.4, unit: 'g/L' }
        const ownRange = printedRange(text, result)
        expect(flagOf({ ...result, ownRange }) ?? 'none', text).toBe(flag)
        if (flag === 'high') expect(flagOf({ ...result, ownRange, word: '正常' }), text).toBe(flag)
      }
  })

  // prettier-ignore
  it.each<[string, LabResult, string, NormalRange?, NormalRange?]>([
    // The laboratory has printed the range for men.
    ['low', { ...HB, value: 118 }, '130-175', USUAL_HB],
    ['none', { ...HB, value: 160 }, '130-175', USUAL_HB],
    ['low', { title: HB.title, value: 118 }, '130-175 g/L', USUAL_HB],
    // The printed range has lost a digit.
    ['low', { ...HB, value: 105 }, '15-150', USUAL_HB],
    // A team's own limits can add a flag, but never remove one.
    ['low', { ...HB, value: 105 }, '', USUAL_HB, { ...USUAL_HB, minNormalValue: 80 }],
    ['low', { ...HB, value: 118 }, '', USUAL_HB, { ...USUAL_HB, minNormalValue: 120 }],
    ['unclear', { ...HB, value: 118 }, '', undefined, { ...USUAL_HB, minNormalValue: 80 }],
    // Only these two have fractions beside a value in per cent.
    ['low', { title: '红细胞压积（HCT）', unit: '%', value: 18 }, '0.35-0.45'],
    ['low', { title: '氧饱和度', unit: '%', value: 82 }, '0.95-0.98'],
    ['high', { title: '幼稚粒细胞', unit: '%', value: 12 }, '0-0.6'],
    ['low', { title: '剩余碱（BE）', unit: 'mmol/L', value: '-14.2' }, '-3~3'],
    ['low', { title: '剩余碱（BE）', unit: 'mmol/L', value: '- 8.2' }, '-3~3'],
  ])('%s: %o, printed %j, where %o is usual and a team set %o', (flag, result, printed, usual, limits) => {
    const ownRange = printedRange(printed, result)
    expect(flagOf({ ...result, ownRange }, spanOf(usual), spanOf(limits)) ?? 'none').toBe(flag)
  })
})
