import { getUnit } from '@/common/clinicalText'
import { fullDayOf } from '@/common/dates'
import { groupBy } from '@/common/grouping'
import type { LabResult } from '@/common/results/labResults'
import { formatUnit } from '@/common/results/labUnits'
import type { Sex } from '@/features/patients/api'
import type { ParseNode, PatientMedicalRecord } from '../api'
import { child, childrenOf, fieldText, hasChildren, listOf, readTree, textOf } from '../tree'
import { labResultOf, ofSex } from './labItem'

export const TUMOUR_MARKERS = '肿瘤标志物'
export const LAB_PANELS = ['血常规', '血生化', TUMOUR_MARKERS, '甲状腺功能']
export const LUNG_FUNCTION = '肺功能'
/** The groups of examinations whose results can be charted. */
export const LAB_SHEETS = [...LAB_PANELS, LUNG_FUNCTION]

const SCANS = ['CT', 'MRI', 'PET-CT']
const LUNG_REMARK = '肺功能检查备注'
const LUNG_FIELDS = ['深吸气量(IC)', '用力肺活量(FVC)', '一秒钟用力呼气容积(FEV1)', LUNG_REMARK]

/** One result of an examination, in the unit in which the app shows its indicator. */
export interface InspectPoint extends LabResult {
  title: string
  /** The result; empty when there is nothing to show. */
  value: number | string
  unit: string
  /** The day under which the result is charted. */
  day: string
  /** When the result's record was created. */
  createTime?: string
  /** Whether the result is a plain answer, such as "HER2 3+", which is neither normal nor abnormal. */
  isAnswer?: boolean
}

/** Whether an item of a sheet holds remarks that the laboratory added to its results. */
export const isRemark = ({ title }: { title: string }) => title.includes('备注')

/** One examination, from a root node of a record. It has results, findings or both; neither if it could not be read. */
export interface InspectEntry {
  record: PatientMedicalRecord
  /** The group of the examination, such as "血常规". */
  title: string
  points?: InspectPoint[]
  findings?: { checkPart?: string[]; checkVisit: string; checkResult: string }
}

function point(title: string, value: number | string, unit: string, day: string): InspectPoint {
  return { ...formatUnit(title, unit, value), title, day }
}

/** The items of a lab sheet, however deep its template has them. */
const itemsIn = (node: ParseNode): ParseNode[] =>
  child(node, '检查结果', '定性结果') ? [node] : childrenOf(node).flatMap(itemsIn)

function labPoints(root: ParseNode, group: string, day: string) {
  const inPanel = LAB_PANELS.includes(group)
  return itemsIn(root).flatMap((item) => {
    const marker = child(item, '肿瘤标志物名称')
    const result = labResultOf(item, group === TUMOUR_MARKERS ? textOf(marker) : item.title)
    // Outside the panels, some items have only a result in words, such as "++" in urine.
    const value = result.value || (inPanel ? '' : result.word)
    if (!value || (group === TUMOUR_MARKERS && !marker)) return []
    return { ...result, ...point(result.title ?? '', value, result.unit ?? '', day), inPanel }
  })
}

/** The results of a lung function test. Volumes have no range: what is normal depends on the patient's height. */
function lungPoints(root: ParseNode, recordDay: string): InspectPoint[] {
  const day = fullDayOf(fieldText(root, '报告日期')) || recordDay
  return childrenOf(root)
    .flatMap((node) => (hasChildren(node) ? childrenOf(node) : node))
    .flatMap(({ title = '', ...node }) =>
      LUNG_FIELDS.includes(title)
        ? {
            ...point(title === LUNG_REMARK ? '备注' : title, textOf(node), getUnit(node), day),
            isAnswer: true,
          }
        : [],
    )
}

const SHOWN_ELSEWHERE = /日期$|^检查部位$/

/** The answers of a sheet that has neither items nor findings, such as "HER2 3+". */
function answersIn(node: ParseNode): ParseNode[] {
  const isBlock = node.controlType === 'None' || node.controlType === 'MultiBlock'
  if (isBlock || !textOf(node)) return childrenOf(node).flatMap(answersIn)
  return SHOWN_ELSEWHERE.test(node.title ?? '') ? [] : [node]
}

function contentOf(root: ParseNode, day: string): Pick<InspectEntry, 'points' | 'findings'> {
  const { title = '' } = root
  if (title === LUNG_FUNCTION) return { points: lungPoints(root, day) }
  const points = labPoints(root, title, day)
  if (LAB_PANELS.includes(title)) return { points }
  const findings = {
    checkPart: SCANS.includes(title) ? listOf(child(root, '检查部位')) : undefined,
    checkVisit: fieldText(root, '检查所见'),
    checkResult: fieldText(root, '病理诊断') || fieldText(root, '诊断结果'),
  }
  const isTold = points.length || findings.checkVisit || findings.checkResult
  const answers = (isTold ? [] : childrenOf(root).flatMap(answersIn)).map((node) => ({
    ...point(node.title ?? '', textOf(node), getUnit(node), day),
    isAnswer: true,
  }))
  return { points: [...points, ...answers], findings }
}

function entriesOf(record: PatientMedicalRecord, sex?: Sex): InspectEntry[] {
  const roots = ofSex(sex, readTree(record)).filter(hasChildren)
  if (!roots.length) return [{ record, title: record.parseTemplateName || '其他' }]
  return roots.map((root) => ({
    record,
    title: root.title || '其他',
    ...contentOf(root, record.diagnosisTime ?? ''),
  }))
}

/** The examinations by group, in the order of the records. */
export const inspectGroups = (records: PatientMedicalRecord[], sex?: Sex) =>
  groupBy(
    records.flatMap((record) => entriesOf(record, sex)),
    (entry) => entry.title,
  )
