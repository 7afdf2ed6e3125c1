import type { ParseNode } from '@/features/records/api'
import { block, dayField, field, group, heading, measure } from './nodes'

// The tree of an efficacy evaluation, in the present layout and the older one.

export const CONCLUSION = {
  CR: '完全缓解(CR)',
  PR: '部分缓解(PR)',
  SD: '疾病稳定(SD)',
  PD: '疾病进展(PD)',
  NE: '不可评价(NE)',
  NA: '不适用(NA)',
  IR: '未完全缓解(IR)',
  NED: '无疾病证据(NED)',
}
type Code = keyof typeof CONCLUSION

const SITES = {
  肺: ['左肺上叶', '左肺下叶', '右肺上叶', '右肺中叶', '右肺下叶'],
  肝: ['肝左叶', '肝右叶'],
  淋巴结: ['颈部', '锁骨上', '腋窝', '纵隔', '肺门', '腹膜后', '盆腔'],
  骨: ['颅骨', '脊柱', '肋骨', '骨盆', '四肢骨'],
  肾上腺: ['左侧', '右侧'],
  脑: [],
  胸膜: [],
  腹膜: [],
  胃: [],
}

const option = (value: string) => ({ label: value, value })
const POSITIONS = Object.entries(SITES).map(([site, parts]) => ({
  ...option(site),
  ...(parts.length && { selectItems: parts.map(option) }),
}))

/** A lesion: a position such as "肺-右肺上叶", with the diameter in mm or, for a non-target lesion, its state. */
type Lesion = [position: string, finding: number | string]

export interface Findings {
  target?: Lesion[]
  nonTarget?: Lesion[]
  fresh?: Lesion[]
  /** The target, non-target and overall conclusion of an evaluation. A baseline has none. */
  codes?: [Code, Code, Code]
}

const BLANK: Lesion = ['', '']

const choice = (title: string, code: Code | undefined, codes: Code[]): ParseNode => ({
  ...field(title, code ? CONCLUSION[code] : ''),
  controlType: 'Radio',
  selectItems: codes.map((offered) => CONCLUSION[offered]),
})

function lesionList(lesions: Lesion[], findingOf: (finding: Lesion[1]) => ParseNode) {
  const rows = lesions.map(([position, finding]) =>
    block(
      '病灶',
      { ...field('病灶位置', position ? position.split('-') : []), selectItems: POSITIONS },
      findingOf(finding),
      field('评估方法', position && '增强CT'),
    ),
  )
  return group('多项', ...rows)
}

const diameter = (size: Lesion[1]) => measure('病灶直径', size, 'mm')
const sum = (title: string, lesions: Lesion[]) =>
  measure(title, lesions.reduce((total, [, size]) => total + Number(size), 0) || '', 'mm')

/** The tree of an evaluation. Without findings, the empty template. */
export function evaluationTree(days?: number, findings: Findings = { target: [BLANK], nonTarget: [BLANK] }) {
  const { target = [], nonTarget = [], fresh = [], codes } = findings
  return heading(
    '疗效评价',
    dayField('评价日期', days),
    heading(
      '靶病灶评估',
      choice('评估结论', codes?.[0], ['CR', 'PR', 'SD', 'PD', 'NE', 'NA']),
      sum('直径总和', target),
      lesionList(target, diameter),
    ),
    heading(
      '非靶病灶评估',
      choice('评估结论', codes?.[1], ['CR', 'IR', 'SD', 'PD', 'NE', 'NA']),
      lesionList(nonTarget, (state) => field('病灶状态', state)),
    ),
    heading(
      '新病灶评估',
      { ...field('是否有新病灶', codes ? (fresh.length ? '有' : '无') : ''), selectItems: ['有', '无'] },
      sum('新病灶直径总和', fresh),
      lesionList(fresh.length ? fresh : [BLANK], diameter),
    ),
    choice('总体结论', codes?.[2], ['CR', 'PR', 'SD', 'PD', 'NE', 'NED']),
  )
}

const OLDER_TITLES: Partial<Record<string, string>> = {
  靶病灶评估: '靶病灶',
  非靶病灶评估: '非靶病灶',
  新病灶评估: '新病灶',
  病灶位置: '位置',
  病灶直径: '直径',
  评估方法: '其他',
}

/** An evaluation's tree with the titles of the older layout. */
export const withOlderTitles = (node: ParseNode): ParseNode => ({
  ...node,
  title: OLDER_TITLES[node.title ?? ''] ?? node.title,
  children: node.children?.map(withOlderTitles),
})

/** An evaluation with a date, a method and a conclusion only. */
export const shortEvaluation = (days: number, code: Code) =>
  heading(
    '疗效评价',
    dayField('评价日期', days),
    field('评估方法', '增强CT'),
    field('结论', CONCLUSION[code]),
  )
