import { getUnit } from '@/common/clinicalText'
import { dayOf } from '@/common/dates'
import { groupBy } from '@/common/grouping'
import type { LabResult } from '@/common/labResults'
import { formatUnit } from '@/common/labUnits'
import type { ParseNode, PatientMedicalRecord } from '../api'
import { child, childrenOf, fieldText, hasChildren, listOf, readTree, textOf } from '../tree'
import { labResultOf } from './labItem'

export const TUMOUR_MARKERS = '肿瘤标志物'
export const LAB_PANELS = ['血常规', '血生化', TUMOUR_MARKERS, '甲状腺功能']
export const LUNG_FUNCTION = '肺功能'
/** The groups that can be charted. */
export const LAB_SHEETS = [...LAB_PANELS, LUNG_FUNCTION]

const SCANS = ['CT', 'MRI', 'PET-CT']
const LUNG_REMARK = '肺功能检查备注'
const LUNG_FIELDS = ['深吸气量(IC)', '用力肺活量(FVC)', '一秒钟用力呼气容积(FEV1)', LUNG_REMARK]

/** One result, in its indicator's display unit. */
export interface InspectPoint extends LabResult {
  title: string
  /** Empty when there is nothing to show. */
  value: number | string
  unit: string
  /** The day under which it is charted. */
  day: string
  /** Of its record. */
  createTime?: string
}

/** Words that a laboratory adds to its results. */
export const isRemark = ({ title }: { title: string }) => title.includes('备注')

/** One root node of a record: results, or else findings; neither if it could not be read. */
export interface InspectEntry {
  record: PatientMedicalRecord
  /** The group, such as "血常规". */
  title: string
  points?: InspectPoint[]
  findings?: { checkPart?: string[]; checkVisit: string; checkResult: string }
}

function point(title: string, value: number | string, unit: string, day: string): InspectPoint {
  return { ...formatUnit(title, unit, value), title, day }
}

function labPoints(items: ParseNode[], group: string, day: string) {
  return items.flatMap((item) => {
    const marker = child(item, '肿瘤标志物名称')
    const result = labResultOf(item, group === TUMOUR_MARKERS ? textOf(marker) : item.title)
    if (!result.value || (group === TUMOUR_MARKERS && !marker)) return []
    return { ...result, ...point(result.title ?? '', result.value, result.unit ?? '', day) }
  })
}

function lungPoints(root: ParseNode) {
  const day = dayOf(fieldText(root, '报告日期'))
  return childrenOf(root)
    .flatMap((node) => (hasChildren(node) ? childrenOf(node) : node))
    .flatMap(({ title = '', ...node }) =>
      LUNG_FIELDS.includes(title)
        ? point(title === LUNG_REMARK ? '备注' : title, textOf(node), getUnit(node), day)
        : [],
    )
}

function contentOf(root: ParseNode, day: string): Pick<InspectEntry, 'points' | 'findings'> {
  const { title = '' } = root
  if (LAB_PANELS.includes(title))
    return { points: labPoints(childrenOf(root).flatMap(childrenOf), title, day) }
  if (title === '免疫学检测') return { points: labPoints(childrenOf(root), title, day) }
  if (title === LUNG_FUNCTION) return { points: lungPoints(root) }
  return {
    findings: {
      checkPart: SCANS.includes(title) ? listOf(child(root, '检查部位')) : undefined,
      checkVisit: fieldText(root, '检查所见'),
      checkResult: fieldText(root, '病理诊断') || fieldText(root, '诊断结果'),
    },
  }
}

function entriesOf(record: PatientMedicalRecord): InspectEntry[] {
  const roots = readTree(record).filter(hasChildren)
  if (!roots.length) return [{ record, title: record.parseTemplateName || '其他' }]
  return roots.map((root) => ({
    record,
    title: root.title || '其他',
    ...contentOf(root, record.diagnosisTime ?? ''),
  }))
}

/** The examinations by group, in the order of the records. */
export const inspectGroups = (records: PatientMedicalRecord[]) =>
  groupBy(records.flatMap(entriesOf), (entry) => entry.title)
