import type { Sex } from '@/features/patients/api'

/**
 * A believable case of cancer, for seeded patients. `tnm` agrees with `stage`, and `drugs` with `gene` and
 * `treatments`.
 */
export interface Course {
  disease: string
  /** The only sex that gets this disease. */
  sex?: Sex
  subtype?: string
  tnm?: string
  stage?: string
  gene?: string
  treatments: string[]
  drugs: string[]
}

type Line = [subtype: string, tnm: string, stage: string, gene: string, treatments: string, drugs: string]

const words = (text: string) => text.split(' ').filter(Boolean)

const courses = (disease: string, lines: Line[], sex?: Sex): Course[] =>
  lines.map(([subtype, tnm, stage, gene, treatments, drugs]) => ({
    disease,
    sex,
    subtype,
    tnm,
    stage,
    gene: gene || undefined,
    treatments: words(treatments),
    drugs: words(drugs),
  }))

export const LUNG = courses('肺癌', [
  ['腺癌', 'T2aN2M1a', 'IV期', 'EGFR', '靶向治疗', '奥希替尼'],
  ['鳞癌', 'T3N2M0', 'III期', '', '化疗 放疗 免疫治疗', '紫杉醇 卡铂 度伐利尤单抗'],
  ['腺癌', 'T1bN0M0', 'I期', '', '手术', ''],
  ['腺癌', 'T2bN3M1c', 'IV期', 'ALK', '靶向治疗', '阿来替尼'],
  ['小细胞癌', 'T2aN2M0', 'III期', '', '化疗 放疗', '依托泊苷 顺铂'],
  ['腺癌', 'T2aN1M0', 'II期', 'KRAS', '手术 化疗', '培美曲塞 顺铂'],
])

export const BREAST = courses(
  '乳腺癌',
  [
    ['HER2阳性', 'T2N1M0', 'II期', 'HER2', '手术 化疗 靶向治疗', '多西他赛 卡铂 曲妥珠单抗'],
    ['Luminal A型', 'T1cN0M0', 'I期', '', '手术 放疗 内分泌治疗', '他莫昔芬'],
    ['三阴性', 'T3N1M0', 'III期', 'BRCA1', '手术 化疗', '紫杉醇 卡铂'],
    ['Luminal B型', 'T2N2M1', 'IV期', 'PIK3CA', '内分泌治疗 靶向治疗', '来曲唑 哌柏西利'],
  ],
  'Woman',
)

export const BOWEL = courses('结直肠癌', [
  ['腺癌', 'T3N2aM1a', 'IV期', 'KRAS', '手术 化疗 靶向治疗', '奥沙利铂 卡培他滨 贝伐珠单抗'],
  ['腺癌', 'T3N1bM0', 'III期', '', '手术 化疗', '奥沙利铂 卡培他滨'],
])

export const STOMACH = courses('胃癌', [
  ['腺癌', 'T4aN2M1', 'IV期', '', '化疗 免疫治疗', '奥沙利铂 替吉奥 信迪利单抗'],
  ['腺癌', 'T3N0M0', 'II期', '', '手术 化疗', '替吉奥'],
])

export const LIVER = courses('肝癌', [['肝细胞癌', 'T3N0M0', 'III期', '', '介入治疗 靶向治疗', '仑伐替尼']])

export const NODULE: Course[] = [{ disease: '肺小结节待查', treatments: [], drugs: [] }]
