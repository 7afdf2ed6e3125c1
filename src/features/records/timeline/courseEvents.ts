import { dayOf } from '@/common/dates'
import { answerWithUnit } from '@/common/results/measures'
import { withLineBreaks } from '@/common/text'
import { PD } from '../evaluations/conclusion'
import type { HostRole } from '../host'
import type { AxisItem, AxisNode } from './api'

export interface EventLine {
  /** The label of a line on an event's card, with its colon. */
  label?: string
  text: string
  /** The days on which the drug was given. */
  note?: string
}

/** A part of an event's card. A tap on it opens the record with this `id`; without one, nothing. */
export interface EventBlock {
  id?: string
  /** The name of this part in the analytics of taps; the event's title unless given. */
  tabLabel?: string
  chip?: string
  heading?: string
  lines?: EventLine[]
}

interface Body {
  blocks: EventBlock[]
  /** The cycles of a drug treatment. */
  courses?: EventBlock[][]
}

/** The colours of an event on the timeline: `dot` is any background; the kind label stands in `ink` on `tint`. */
const MARKERS = {
  diagnosis: { dot: '#ee8872', tint: '#fdeeea', ink: '#b44a33' },
  surgery: { dot: '#22b49f', tint: '#e2f6f3', ink: '#0d7a6a' },
  therapy: { dot: '#9d99ff', tint: '#efeeff', ink: '#5f59d6' },
  union: { dot: 'linear-gradient(135deg, #9d99ff, #386ef5)', tint: '#e9ecff', ink: '#485adb' },
  evaluation: { dot: '#386ef5', tint: '#ebf1fe', ink: '#2a5cd9' },
  progression: { dot: '#386ef5', tint: '#fdeceb', ink: '#c92f27' },
  gene: { dot: 'linear-gradient(135deg, #ffb450, #f49a24)', tint: '#fef3e4', ink: '#a05c04' },
}

interface Card {
  marker: keyof typeof MARKERS
  read(node: AxisNode): Body
  open?: boolean
  /** Whether the event's date is a period, from its first to its last day. */
  span?: boolean
  doctorOnly?: boolean
  screen?: 'geneTest' | 'evaluation'
}

const CONCLUSION = '总体结论'

const valueOf = (item: AxisItem | undefined, ...labels: string[]) =>
  labels.map((label) => String(item?.values?.[label] ?? '')).find(Boolean) ?? ''

const factsOf = (item: AxisItem | undefined, except = '') =>
  Object.keys(item?.values ?? {})
    .filter((label) => label && label !== except)
    .map((label) => ({ label: `${label}：`, text: withLineBreaks(valueOf(item, label)) || '--' }))

function finding(item: AxisItem): EventBlock {
  const name = valueOf(item, '模板名称')
  const day = valueOf(item, '诊断日期')
  const text = withLineBreaks(valueOf(item, '分化程度', '病理结果', '病理诊断', '检查所见'))
  return {
    id: item.dataId,
    tabLabel: name,
    heading: name + (day && `（${day}）`),
    lines: text ? [{ text }] : [],
  }
}

function diagnosis({ dataItem }: AxisNode): Body {
  const name = valueOf(dataItem, '疾病名称')
  const disease = { id: dataItem?.dataId, tabLabel: name, chip: valueOf(dataItem, 'TNM分期'), heading: name }
  return { blocks: [disease, ...(dataItem?.children ?? []).map(finding)] }
}

const pathology = ({ dataItem }: AxisNode): Body => ({
  blocks: [{ id: dataItem?.dataId, tabLabel: valueOf(dataItem, '疾病名称'), lines: factsOf(dataItem) }],
})

const surgery = ({ dataId, dataItem }: AxisNode): Body => ({
  blocks: [
    { id: dataId || dataItem?.dataId, chip: valueOf(dataItem, '性质'), heading: valueOf(dataItem, '名称') },
  ],
})

function radiotherapy({ dataItem }: AxisNode): Body {
  const dose = valueOf(dataItem, '总剂量')
  const lines = [
    { label: '放疗部位 :', text: valueOf(dataItem, '放疗部位') },
    { label: '总剂量 :', text: Number(dose) === 0 ? '' : answerWithUnit(dose, valueOf(dataItem, '单位')) },
  ]
  return { blocks: [{ id: dataItem?.dataId, lines: lines.filter(({ text }) => text) }] }
}

const results = ({ dataItem }: AxisNode): Body => ({
  blocks: [{ id: dataItem?.dataId, lines: factsOf(dataItem, CONCLUSION) }],
})

function drugLine(drug: AxisItem, colon: string): EventLine {
  const dose = valueOf(drug, '剂量')
  const end = valueOf(drug, '用药结束日期')
  const days = valueOf(drug, '用药开始日期') + (end && `~${end}`)
  return {
    text: valueOf(drug, '通用名', '商品名') + (dose && colon + answerWithUnit(dose, valueOf(drug, '单位'))),
    note: days && `(${days})`,
  }
}

function regimen(item: AxisItem | undefined, id?: string): EventBlock[] {
  const text = valueOf(item, '方案名称')
  return text ? [{ id, lines: [{ label: '治疗方案：', text }] }] : []
}

/**
 * The cycles of a drug treatment. A tap on one opens the event's own record if there is one, else that of the cycle.
 */
const coursesOf = (item: AxisItem | undefined, colon: string) =>
  item?.children?.map(({ dataId, children = [] }) => [
    { id: item.dataId || dataId, lines: children.map((drug) => drugLine(drug, colon)) },
  ])

const drugs = ({ dataItem }: AxisNode): Body => ({ blocks: [], courses: coursesOf(dataItem, ':') })

const chemotherapy = ({ dataItem }: AxisNode): Body => ({
  blocks: regimen(dataItem, dataItem?.dataId),
  courses: coursesOf(dataItem, '：'),
})

/** A combination of drugs. They come from different records, so each opens its own. */
const combination = ({ dataItem }: AxisNode): Body => ({
  blocks: regimen(dataItem),
  courses: dataItem?.children?.map(({ children = [] }) =>
    children.map((drug) => ({ id: drug.dataId, lines: [drugLine(drug, '：')] })),
  ),
})

const DIAGNOSIS: Card = { marker: 'diagnosis', read: diagnosis, open: true }
const DRUGS: Card = { marker: 'therapy', read: drugs, span: true }

const CARDS = new Map<string, Card>([
  ['诊断', DIAGNOSIS],
  ['首次诊断', DIAGNOSIS],
  ['病理诊断', { ...DIAGNOSIS, read: pathology }],
  ['手术', { marker: 'surgery', read: surgery }],
  ['免疫', DRUGS],
  ['靶向', DRUGS],
  ['抗血管治疗', DRUGS],
  ['内分泌治疗', { ...DRUGS, doctorOnly: true }],
  ['细胞治疗', { ...DRUGS, doctorOnly: true }],
  ['抗体偶联治疗', { ...DRUGS, doctorOnly: true }],
  ['化疗', { ...DRUGS, read: chemotherapy }],
  ['放疗', { ...DRUGS, read: radiotherapy }],
  ['药物联合', { ...DRUGS, marker: 'union', read: combination }],
  ['疗效评价', { marker: 'evaluation', read: results, screen: 'evaluation' }],
  ['基因检测', { marker: 'gene', read: results, screen: 'geneTest', open: true, doctorOnly: true }],
])

export type CourseEvent = ReturnType<typeof courseEvents>[number]

/** The events of a patient's course as the timeline draws them. Those of an unknown kind are left out. */
export const courseEvents = (nodes: AxisNode[], role: HostRole) =>
  nodes.flatMap((node) => {
    const { title = '', startTime = '', endTime, dataItem } = node
    const card = CARDS.get(title)
    if (!card || (card.doctorOnly && role !== 'doctor')) return []
    const conclusion = card.screen && valueOf(dataItem, CONCLUSION)
    return {
      title,
      date: [startTime, ...(card.span && endTime ? [endTime] : [])].map(dayOf).join(' ~ '),
      label: conclusion || (card.screen && role !== 'doctor' ? '' : title),
      marker: MARKERS[conclusion === PD ? 'progression' : card.marker],
      open: !!card.open || conclusion === PD,
      screen: card.screen ?? ('record' as const),
      ...card.read(node),
    }
  })
