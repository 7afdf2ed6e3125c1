import dayjs from 'dayjs'
import { formatScheme } from '@/common/clinicalText'
import { dayOf, fullDayOf } from '@/common/dates'
import { groupBy } from '@/common/grouping'
import { answerWithUnit } from '@/common/results/measures'
import type { ParseNode, PatientMedicalRecord } from '../api'
import type { HostRole } from '../host'
import {
  child,
  childrenOf,
  fieldText,
  hasChildren,
  measureOf,
  readTree,
  textOf,
  unreadableText,
} from '../tree'

/** The group in which the patient pages gather all kinds of drug treatment. */
export const DRUGS = '药物'

/** The kinds of treatment that come first in the case file's menu. */
const MAIN_KINDS = ['免疫', '化疗', '靶向', '放疗', '手术', '抗血管治疗']

interface Line {
  itemTitle: string
  /** The day or period of the treatment, as text. */
  itemSubTitle: string
  /** The first day of the drug or treatment that the line is about; empty for a drug without a date of its own. */
  start: string
  medicineName?: string
  /** The text shown if the record could not be read, or is not ready yet. */
  note?: string
}

/** One line of a treatment record: a drug, an irradiated area or an operation, or else the treatment as a whole. */
export interface TreatmentItem extends Line {
  record: PatientMedicalRecord
  kind: string
}

/** The treatments of one period. Only drugs with a first day of their own can come from several records. */
export interface TreatmentBlock {
  itemSubTitle: string
  /** The names of the regimens that the drugs of this period make up, such as "TC". */
  regimen: string
  items: [TreatmentItem, ...TreatmentItem[]]
}

const dayIn = (node: ParseNode | undefined) => dayOf(textOf(node))

function drugPeriod(start: string, end: ParseNode | undefined, noStart = '') {
  const isOneDay = !end || (end.value != null && dayIn(end) === start)
  return isOneDay ? start : `${start || noStart} 至 ${dayIn(end) || '--'}`
}

function drugText(drug: ParseNode) {
  const dose = fieldText(drug, '剂量')
  const name = fieldText(drug, '商品名') || fieldText(drug, '通用名')
  return dose ? `${name} ${answerWithUnit(dose, fieldText(drug, '单位'))}` : name
}

function drugLines(root: ParseNode, role: HostRole): Line[] {
  const list = childrenOf(root).find((node) => node.title === '药物' && hasChildren(node))
  const periodOf = (drug: ParseNode) => {
    // In a case-discussion file, all drugs get the dates of the treatment as a whole.
    if (role === 'caseFile')
      return {
        start: '',
        itemSubTitle: drugPeriod(dayIn(child(root, '开始日期')), child(root, '结束日期'), '--'),
      }
    const start = dayIn(child(drug, '用药开始日期'))
    return { start, itemSubTitle: start && drugPeriod(start, child(drug, '用药结束日期')) }
  }
  return childrenOf(list)
    .filter(hasChildren)
    .map((drug) => ({
      itemTitle: drugText(drug),
      medicineName: fieldText(drug, '通用名'),
      ...periodOf(drug),
    }))
}

function radiotherapyLines(root: ParseNode): Line[] {
  const start = dayIn(child(root, '开始日期'))
  const end = child(root, '结束日期')
  const itemSubTitle = end ? `${start} 至 ${dayIn(end) || '--'}` : start
  return childrenOf(child(root, '靶区情况'))
    .filter(hasChildren)
    .map((area) => {
      const dose = child(area, '实际总剂量')
      return { itemTitle: dose ? `总剂量 ${measureOf(dose) || '--'}` : '', itemSubTitle, start }
    })
}

const procedureLines = (nameField: string, dayField: string) => (root: ParseNode) => {
  const start = dayIn(child(root, dayField))
  return [{ itemTitle: fieldText(root, nameField), itemSubTitle: start, start }]
}

const READERS = new Map<string, (root: ParseNode, role: HostRole) => Line[]>([
  ['免疫', drugLines],
  ['化疗', drugLines],
  ['靶向', drugLines],
  ['抗血管治疗', drugLines],
  ['内分泌治疗', drugLines],
  ['抗体偶联治疗', drugLines],
  ['细胞治疗', drugLines],
  ['放疗', radiotherapyLines],
  ['手术', procedureLines('名称', '日期')],
  ['射频消融', procedureLines('治疗部位', '手术日期')],
  ['冷冻消融', procedureLines('治疗部位', '手术日期')],
])

/** The line for a treatment that is shown as a whole, such as one that lists no drugs. */
function wholeLine(root: ParseNode, { diagnosisTime = '' }: PatientMedicalRecord): Line {
  const start = dayIn(child(root, '开始日期', '日期', '手术日期', '治疗日期')) || diagnosisTime
  return {
    itemTitle: fieldText(root, '方案名称', '治疗方案', '名称', '治疗部位'),
    itemSubTitle: drugPeriod(start, child(root, '结束日期')),
    start,
  }
}

/** The treatment items of a record, at least one. */
function itemsOf(record: PatientMedicalRecord, role: HostRole): TreatmentItem[] {
  const items = readTree(record)
    .filter(hasChildren)
    .flatMap((root) => {
      const kind = root.title || '其他'
      const whole = wholeLine(root, record)
      const lines = READERS.get(kind)?.(root, role) ?? []
      return (lines.length ? lines : [whole]).map((line) => ({
        ...line,
        // A drug without a date of its own gets that of the whole treatment.
        itemSubTitle: line.itemSubTitle || whole.itemSubTitle,
        record,
        kind,
      }))
    })
  if (items.length) return items
  const kind = record.parseTemplateName || '其他'
  return [{ ...wholeLine({}, record), record, kind, note: unreadableText(record) }]
}

/**
 * The time by which the blocks of treatments are sorted: the first day in the block's subtitle if that includes the
 * year, else the record's day.
 */
const startOf = ({ itemSubTitle, items: [{ record }] }: TreatmentBlock) =>
  dayjs((fullDayOf(itemSubTitle) || record.diagnosisTime) ?? '').valueOf() || 0

function blocksOf(group: string, items: TreatmentItem[]): TreatmentBlock[] {
  const isShared = ({ start }: TreatmentItem) => group === DRUGS && !!start
  return groupBy(items, (item) => `${item.itemSubTitle}|${isShared(item) ? '' : item.record.id}`)
    .map(({ items }) => ({
      items,
      itemSubTitle: items[0].itemSubTitle,
      regimen: formatScheme(items.flatMap((item) => item.medicineName ?? [])).join(' '),
    }))
    .sort((a, b) => startOf(b) - startOf(a))
}

/** The treatments by group, each with its periods, the latest first. */
export function treatmentGroups(records: PatientMedicalRecord[], role: HostRole) {
  const items = records.flatMap((record) => itemsOf(record, role))
  const groupOf = ({ kind }: TreatmentItem) =>
    role !== 'caseFile' && READERS.get(kind) === drugLines ? DRUGS : kind
  return groupBy(items, groupOf).map(({ key, items }) => ({ preTitle: key, blocks: blocksOf(key, items) }))
}

/** The kinds of treatment in the case file's menu: always the main ones, then whatever else the patient has had. */
export function treatmentOptions(groups: ReturnType<typeof treatmentGroups>) {
  return [...new Set([...MAIN_KINDS, ...groups.map((group) => group.preTitle)])].map((value) => {
    const blocks = groups.find((group) => group.preTitle === value)?.blocks ?? []
    return { value, label: blocks.length ? `${value} (${blocks.length})` : value, blocks }
  })
}
