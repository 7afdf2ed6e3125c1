import type { Sex } from '@/features/patients/api'
import type { ParseNode } from '@/features/records/api'
import { block, dayField, field, heading, measure } from './nodes'
import { draft } from './record'

type Range = [min: number, max: number]
/** An indicator with its reference range, and with that of men if it is another. */
type Indicator = [title: string, unit: string, ...Range, ofMen?: Range]

/** The indicators of each lab sheet with their reference ranges, in the order in which seeds give values. */
export const LAB_SHEETS = {
  血常规: [
    ['白细胞（WBC）', '×10^9/L', 3.5, 9.5],
    ['中性粒细胞（ANC）', '×10^9/L', 1.8, 6.3],
    ['血红蛋白（Hb）', 'g/L', 115, 150, [130, 175]],
    ['血小板计数（PLT）', '×10^9/L', 125, 350],
  ],
  血生化: [
    ['谷丙转氨酶（ALT）', 'U/L', 7, 40, [9, 50]],
    ['谷草转氨酶（AST）', 'U/L', 13, 35, [15, 40]],
    ['总胆红素（TBIL或STB）', 'μmol/L', 3.4, 21],
    ['肌酐（Cre）', 'μmol/L', 41, 81, [57, 111]],
  ],
  甲状腺功能: [
    ['促甲状腺激素（TSH）', 'μlU/ml', 0.27, 4.2],
    ['游离三碘甲状腺原氨酸（FT3）', 'pmol/L', 3.1, 6.8],
    ['游离甲状腺素（FT4）', 'pmol/L', 12, 22],
  ],
  肿瘤标志物: [
    ['癌胚抗原（CEA）', 'ng/mL', 0, 5],
    ['角蛋白19片段(CYFRA21-1)', 'ng/mL', 0, 3.3],
    ['糖类抗原19-9（CA19-9）', 'U/mL', 0, 37],
    ['神经元特异性烯醇化酶(NSE)', 'ng/mL', 0, 16.3],
  ],
} satisfies Record<string, Indicator[]>

/** The reference range of an indicator for a patient of that sex. */
export const rangeFor = (sex: Sex | undefined, [, , min, max, ofMen]: Indicator): Range =>
  (sex === 'Man' && ofMen) || [min, max]

/** The result for an indicator: a value in its usual unit, a normal value in another unit, or null if not measured. */
type Result = number | string | [value: number, unit: string] | null

function resultFields(unit: string, [min, max]: Range, result: NonNullable<Result>): ParseNode[] {
  const [value, givenUnit] = Array.isArray(result) ? result : [result, unit]
  const amount = Number(String(value).replace(/[<>]/, ''))
  const abnormal = givenUnit === unit && (amount < min || amount > max)
  return [measure('检查结果', String(value), givenUnit), field('定性结果', abnormal ? '异常' : '正常')]
}

export function labSheet(name: keyof typeof LAB_SHEETS, days: number, results: Result[], sex?: Sex) {
  const items = LAB_SHEETS[name].flatMap((indicator: Indicator, index) => {
    const result = results[index]
    if (result == null) return []
    const fields = resultFields(indicator[1], rangeFor(sex, indicator), result)
    return name === '肿瘤标志物'
      ? heading('标志物', field('肿瘤标志物名称', indicator[0]), ...fields)
      : heading(indicator[0], ...fields)
  })
  return draft('Inspect', days, heading(name, heading('检验项目', ...items)), { createType: 'OCR' })
}

/** The records of one lab sheet on many days: `{ 30: [5.6, 3.1], 2: [4.8, 2.7] }`, by days ago. */
export const labSeries = (name: keyof typeof LAB_SHEETS, byDaysAgo: Record<number, Result[]>, sex?: Sex) =>
  Object.entries(byDaysAgo).map(([days, results]) => labSheet(name, Number(days), results, sex))

export const lungFunction = (days: number, [ic, fvc, fev1]: string[], remark: string) =>
  draft(
    'Inspect',
    days,
    heading(
      '肺功能',
      dayField('报告日期', days),
      measure('深吸气量(IC)', ic, 'L'),
      heading(
        '通气功能',
        measure('用力肺活量(FVC)', fvc, 'L'),
        measure('一秒钟用力呼气容积(FEV1)', fev1, 'L'),
      ),
      field('肺功能检查备注', remark),
    ),
  )

export const immunology = (days: number, results: [title: string, value: string, unit: string][]) =>
  draft(
    'Inspect',
    days,
    heading(
      '免疫学检测',
      ...results.map(([title, value, unit]) => heading(title, measure('检查结果', value, unit))),
    ),
  )

interface Scan {
  parts: string[]
  findings: string
  conclusion: string
  /** The main lesion on the scan, with its longest diameter in mm. */
  lesion?: [site: string, size: number]
}

export function imaging(name: string, days: number, { parts, findings, conclusion, lesion }: Scan) {
  const measured = lesion && block('病灶', field('部位', lesion[0]), measure('最大径', lesion[1], 'mm'))
  const root = heading(
    name,
    field('检查部位', parts),
    field('检查所见', findings),
    field('诊断结果', conclusion),
    ...(measured ? [block('影像测量', heading('肿瘤情况', measured))] : []),
  )
  return draft('Inspect', days, root, { createType: 'OCR' })
}

export const pathology = (days: number, findings: string, conclusion: string) =>
  draft('Inspect', days, heading('病理检查', field('检查所见', findings), field('病理诊断', conclusion)))
