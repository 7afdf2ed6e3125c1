import dayjs from 'dayjs'
import type { ParseNode } from '@/features/records/api'
import type { AxisItem, AxisNode } from '@/features/records/timeline/api'
import { grouped } from '../rows'
import type { World } from '../world'
import { answerIn, answersIn, entriesOf, nodesIn, type Entry } from './entries'

// The course timeline, worked out from a patient's records.

/** A pathology report within so many days of a diagnosis counts as one of its findings. */
const FINDING_DAYS = 30

const valuesOf = (node: ParseNode | undefined) =>
  Object.fromEntries((node?.children ?? []).map(({ title = '' }) => [title, answerIn(node, title)]))

const event = (title: string, { record }: Entry, item: AxisItem, endTime?: string): AxisNode => ({
  title,
  startTime: record.diagnosisTime,
  endTime,
  dataItem: { dataId: record.id, ...item },
})

function diagnoses(entries: Entry[], reports: Entry[]) {
  const firsts = entries.filter(({ root }) => answerIn(root, '诊断类型') === '首次诊断')
  const isNear = (report: Entry, { record }: Entry) =>
    Math.abs(dayjs(report.record.diagnosisTime).diff(record.diagnosisTime, 'day')) <= FINDING_DAYS
  const finding = ({ record, root }: Entry) => ({
    dataId: record.id,
    values: { 模板名称: root.title, 诊断日期: record.diagnosisTime, ...valuesOf(root) },
  })
  return [
    ...firsts.map((entry) =>
      event('首次诊断', entry, {
        values: { 疾病名称: answerIn(entry.root, '疾病名称'), TNM分期: answerIn(entry.root, 'TNM分期') },
        children: reports.filter((report) => isNear(report, entry)).map(finding),
      }),
    ),
    ...reports
      .filter((report) => !firsts.some((entry) => isNear(report, entry)))
      .map((report) => event('病理诊断', report, { values: valuesOf(report.root) })),
  ]
}

function geneTest(entry: Entry) {
  const genes = (nodesIn(entry.root, '基因')[0]?.children ?? []).map((gene) => {
    const sites = answersIn(gene, '位点', '位点名称').map((site) => `${site} ${answerIn(gene, site)}`.trim())
    return [gene.value, sites.join('、') || answerIn(gene, '检测结果')]
  })
  return event('基因检测', entry, {
    values: { 样本类型: answerIn(entry.root, '样本类型'), ...Object.fromEntries(genes) },
  })
}

const drugsOf = ({ record, root }: Entry): AxisItem[] =>
  (nodesIn(root, '药物')[0]?.children ?? []).map((drug) => ({ dataId: record.id, values: valuesOf(drug) }))

const regimenOf = ({ root }: Entry) => answersIn(root, '通用名').join('+')
const endOf = ({ root }: Entry) => answerIn(root, '结束日期')

/** Events for the treatments with drugs. All cycles of a regimen make one event. */
const regimens = (entries: Entry[]) =>
  grouped(entries.filter(regimenOf), (entry) => entry.root.title + regimenOf(entry)).map(([, cycles]) => {
    const [first] = cycles
    const item = {
      dataId: cycles.length > 1 ? '' : first.record.id,
      values: { 方案名称: regimenOf(first) },
      children: cycles.map((cycle) => ({ dataId: cycle.record.id, children: drugsOf(cycle) })),
    }
    return event(first.root.title ?? '', first, item, endOf(cycles.at(-1) ?? first))
  })

/** Merges chemotherapy and an anti-angiogenic drug that start together into one event. */
function combined(events: AxisNode[]) {
  const partnerOf = ({ title, startTime }: AxisNode) =>
    title === '化疗'
      ? events.find((other) => other.title === '抗血管治疗' && other.startTime === startTime)
      : undefined
  const partners = events.map(partnerOf)
  return events.flatMap((node, index): AxisNode | [] => {
    const partner = partners[index]
    if (!partner) return partners.includes(node) ? [] : node
    const [first, ...later] = node.dataItem?.children ?? []
    const drugs = [first, ...(partner.dataItem?.children ?? [])].flatMap((cycle) => cycle?.children ?? [])
    const 方案名称 = [node, partner].map(({ dataItem }) => dataItem?.values?.方案名称).join('+')
    return {
      title: '药物联合',
      startTime: node.startTime,
      endTime: node.endTime && partner.endTime && [node.endTime, partner.endTime].sort().at(-1),
      dataItem: { values: { 方案名称 }, children: [{ children: drugs }, ...later] },
    }
  })
}

function localTreatment(entry: Entry) {
  const { root } = entry
  if (root.title === '手术') return event('手术', entry, { values: valuesOf(root) })
  if (root.title !== '放疗') return []
  const values = {
    放疗部位: answersIn(root, '放疗部位').join('、'),
    总剂量: answersIn(root, '实际总剂量').join('、'),
  }
  return event('放疗', entry, { values }, endOf(entry))
}

function evaluation(entry: Entry) {
  const 总体结论 = answerIn(entry.root, '总体结论')
  // Older evaluations name these sections without "评估".
  const sections = ['靶病灶', '非靶病灶', '新病灶'].map((name) => [
    `${name}评估`,
    answerIn(nodesIn(entry.root, name, `${name}评估`)[0], '评估结论', '是否有新病灶'),
  ])
  return 总体结论 ? event('疗效评价', entry, { values: { 总体结论, ...Object.fromEntries(sections) } }) : []
}

/** The events of a patient's course timeline by day, oldest first. */
export function axisOf(world: World, patientId: string) {
  const reports = entriesOf(world, patientId, 'Inspect').filter(({ root }) => root.title === '病理检查')
  const treatments = entriesOf(world, patientId, 'Treatment')
  const nodes = [
    ...diagnoses(entriesOf(world, patientId, 'Diagnose'), reports),
    ...entriesOf(world, patientId, 'BioMarker').map(geneTest),
    ...treatments.flatMap(localTreatment),
    ...combined(regimens(treatments)),
    ...entriesOf(world, patientId, 'Evaluation').flatMap(evaluation),
  ].sort((a, b) => String(a.startTime).localeCompare(String(b.startTime)))
  return grouped(nodes, (node) => node.startTime).map(([, children]) => ({ children }))
}
