import type { ParseNode } from '@/features/records/api'
import { block, cascade, dayField, field, group, heading, measure } from './nodes'
import { draft, type Draft } from './record'

type Disease = [name: string, type: string, tnm?: string]

export function diagnosis(days: number, diseases: Disease[], rest?: Partial<Draft>) {
  const entries = diseases.map(([name, type, tnm], index) =>
    block(
      `诊断${index + 1}`,
      field('疾病名称', name),
      field('诊断类型', type),
      ...(tnm ? [field('TNM分期', tnm)] : []),
      dayField('诊断日期', days),
    ),
  )
  return draft('Diagnose', days, heading('诊断', group('诊断信息', ...entries)), rest)
}

/** The first and the last day of a treatment, in days ago. Without a last day the treatment goes on. */
export type Period = [start: number, end?: number]
export type Drug = [name: string, mg: number, brand?: string]

export function drugCourse(kind: string, [start, end]: Period, drugs: Drug[], rest?: Partial<Draft>) {
  const entries = drugs.map(([name, mg, brand = ''], index) =>
    block(
      `药物${index + 1}`,
      field('商品名', brand),
      field('通用名', name),
      field('剂量', String(mg)),
      field('单位', 'mg'),
      dayField('用药开始日期', start),
      dayField('用药结束日期', end),
    ),
  )
  const root = heading(
    kind,
    dayField('开始日期', start),
    dayField('结束日期', end),
    group('药物', ...entries),
  )
  return draft('Treatment', start, root, rest)
}

/**
 * The records of a drug treatment in three-weekly cycles, one for each cycle. `length` is the number of days with
 * drugs.
 */
export const cycles = (kind: string, first: number, count: number, drugs: Drug[], length = 1) =>
  Array.from({ length: count }, (_, cycle) => {
    const start = first - 21 * cycle
    return drugCourse(kind, [start, start - length + 1], drugs)
  })

export function radiotherapy([start, end]: Period, areas: [site: string, gray: number][]) {
  const entries = areas.map(([site, gray], index) =>
    block(`靶区${index + 1}`, field('放疗部位', site), measure('实际总剂量', String(gray), 'Gy')),
  )
  const period = [dayField('开始日期', start), dayField('结束日期', end)]
  return draft('Treatment', start, heading('放疗', ...period, group('靶区情况', ...entries)))
}

export const surgery = (days: number, name: string, nature: string) =>
  draft(
    'Treatment',
    days,
    heading('手术', field('名称', name), dayField('日期', days), field('性质', nature)),
  )

export const ablation = (days: number, site: string) =>
  draft('Treatment', days, heading('射频消融', field('治疗部位', site), dayField('手术日期', days)))

type Mutation = [site: string, subtype: string, type: string]

/** The part of a gene test about one gene; without mutations it is the wild type. */
export function gene(name: string, ...mutations: Mutation[]): ParseNode {
  const details = mutations.map(([site, subtype, type]) =>
    block('突变', heading('位点名称', field('位点', site, field(site, subtype))), field('突变类型', type)),
  )
  const result = field('检测结果', mutations.length ? '突变型（阳性）' : '野生型（阴性）')
  return { ...block('基因', field('基因名称', name, ...details), result), value: name }
}

/** The part of a gene test about one gene, in the layout of records from before the present template. */
export const olderGene = (name: string, [site, subtype, type]: Mutation) =>
  field('基因名称', name, field('突变类型', type, cascade('位点名称', site, subtype)))

interface GeneReport {
  sample: [kind: string, detail?: string]
  genes: ParseNode[]
  tmb?: [value: string, level: string]
  tnb?: [value: string, level: string]
}

const burden = (title: string, [value, level]: [string, string] = ['', '']) =>
  heading(title, measure('定量结果', value, '个/Mb'), field('定性结果', level))

export function geneTest(days: number, { sample, genes, tmb, tnb }: GeneReport, rest?: Partial<Draft>) {
  const root = heading(
    '基因检测',
    field('检测方法', ['NGS', 'PCR']),
    cascade('信息来源', '检测报告', '院内'),
    cascade('样本类型', ...sample),
    group('基因', ...genes),
    burden('TMB结果', tmb),
    burden('TNB结果', tnb),
  )
  return draft('BioMarker', days, root, { createType: 'OCR', ...rest })
}
