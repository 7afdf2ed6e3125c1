import { expect, test } from 'vitest'
import { judge, entriesTitled } from './indicators'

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

test.each([
  [
    '血红蛋白（Hb）',
    ['*血红蛋白(HGB)', '血红蛋白浓度', 'HGB'],
    ['平均血红蛋白浓度(MCHC)', '平均血红蛋白浓度'],
  ],
  [
    '谷丙转氨酶（ALT）',
    ['丙氨酸氨基转移酶(ALT)', '丙氨酸氨基转移酶', '谷丙转氨酶(GPT)'],
    ['天门冬氨酸氨基转移酶(AST)'],
  ],
  ['肌酐（Cre）', ['肌酐(CREA)', '肌酐(Cr)', '血清肌酐(Scr)'], ['胱抑素C(CysC)', '尿肌酐(CREA)']],
  [
    '中性粒细胞（ANC）',
    [
      '中性粒细胞绝对值(NEUT#)',
      '中性粒细胞绝对值(ANC)',
      '中性粒细胞绝对计数(NE#)',
      '中性粒细胞数目(Neu#)',
      '中性粒细胞数',
    ],
    ['中性粒细胞百分比(NEUT%)', '中性粒细胞(NE%)'],
  ],
  ['甲状腺素（T4）', ['甲状腺素'], ['甲状腺素(FT4)', '游离T4(FT4)', 'FT4']],
  [
    '前列腺特异性抗原（PSA）',
    ['PSA'],
    ['前列腺特异性抗原(F-PSA)', '游离前列腺特异性抗原(FPSA)', 'PSA(F)', 'f-PSA'],
  ],
  ['皮质醇（F）', ['皮质醇'], ['游离皮质醇(F)', '游离皮质醇']],
])('%s is also called %j, but not %j', (title, names, others) => {
  const [keyIndicators, shortKeyIndicators] = title.split(/[（）]/)
  const isMeant = (name: string) => entriesTitled(name, [{ keyIndicators, shortKeyIndicators }]).length > 0
  expect([...names, ...others].filter(isMeant)).toEqual(names)
})
