import { getGuid } from '@/common/guid'
import type { Tone } from '@/components/tone'
import type { EditsOptions } from '@/composables/useForm'
import type { Fault } from '@/runtime/fault'
import type { ManagementPlan, NodeTime, NodeTimeUnit, PlanNode, PlanNodeTask, VisitStatus } from './api'

/** The events that a plan can count from, in the order of their picker. */
export const BASELINES = [
  { val: 'OutHospital', name: '出院' },
  { val: 'Confirmed', name: '确诊' },
  { val: 'Outpatient', name: '门诊' },
  { val: 'InHospital', name: '入院' },
  { val: 'T1', name: '化疗结束' },
  { val: 'T1_1', name: '化疗开始' },
  { val: 'T2', name: '放疗结束' },
  { val: 'T2_1', name: '放疗开始' },
  { val: 'T3', name: '靶向结束' },
  { val: 'T4', name: '靶向开始' },
  { val: 'T5', name: '免疫结束' },
  { val: 'T5_1', name: '免疫开始' },
  { val: 'T6', name: '手术日期' },
]

export const PLAN_STATUSES: { id: string; name: string; tone: Tone }[] = [
  { id: 'InProgress', name: '进行中', tone: 'success' },
  { id: 'Paused', name: '已暂停', tone: 'warning' },
  { id: 'ToBeEnabled', name: '待启用', tone: 'neutral' },
]

export const planStatus = ({ status }: ManagementPlan): { name: string; tone: Tone } =>
  PLAN_STATUSES.find(({ id }) => id === status) ?? { name: '未知', tone: 'neutral' }

export const VISIT_COUNTS = [
  { field: 'bindCount', text: '患者数', filter: undefined },
  { field: 'bindLevel1Count', text: '访视中', filter: 'Level1' },
  { field: 'bindLevel2Count', text: '访视偏离', filter: 'Level2' },
  { field: 'bindLevel3Count', text: '失访', filter: 'Level3' },
] satisfies { field: keyof ManagementPlan; text: string; filter?: VisitStatus }[]

export const NODE_TIME_UNITS: Record<NodeTimeUnit, { text: string; days: number }> = {
  Day: { text: '天', days: 1 },
  Week: { text: '周', days: 7 },
  Month: { text: '月', days: 30 },
  Year: { text: '年', days: 365 },
}

const unitOf = ({ nodeTimeType }: NodeTime) => nodeTimeType && NODE_TIME_UNITS[nodeTimeType]

export const nodeDays = (node: NodeTime) => (node.nodeTime ?? 0) * (unitOf(node)?.days ?? 0)

/** A node's time as text, such as "后2周", "前3天" or "当天". It follows the baseline's label. */
export function nodeTimeText(node: NodeTime) {
  const count = Number(node.nodeTime ?? 0)
  const offset = count === 0 ? '当' : `${count < 0 ? '前' : '后'}${Math.abs(count)}`
  return offset + (unitOf(node)?.text ?? '')
}

/**
 * A node's key, such as "Week2". The editor makes no two nodes with the same key, but "Day7" and "Week1" can both
 * exist.
 */
export const nodeKey = ({ nodeTimeType, nodeTime }: NodeTime) => `${nodeTimeType ?? ''}${nodeTime ?? 0}`

/** A copy of the nodes, sorted by day. The server expects each node's number of days in `field`. */
export const sortNodes = (nodes: readonly PlanNode[], field: 'days' | 'sortDayCount' = 'days'): PlanNode[] =>
  nodes.map((node) => ({ ...node, [field]: nodeDays(node) })).sort((a, b) => nodeDays(a) - nodeDays(b))

/** The nodes as they are sent to the server: sorted, and each task with an id. */
export const nodesToSend = (...sorting: Parameters<typeof sortNodes>) =>
  sortNodes(...sorting).map((node) => ({
    ...node,
    planNodeTaskList: node.planNodeTaskList?.map((task) => ({ id: getGuid(), ...task })),
  }))

/** A plan while it is being edited. */
export interface PlanDraft {
  planName: string
  basicTimeType: string
  basicTimeTypeDesc: string
  planNodes: PlanNode[]
  isCircle: boolean
  isSynSystime: boolean
}

export const draftOf = (plan: Partial<ManagementPlan> = {}): PlanDraft => ({
  planName: plan.planName ?? '',
  basicTimeType: plan.basicTimeType ?? '',
  basicTimeTypeDesc: plan.basicTimeTypeDesc ?? '',
  planNodes: plan.planNodes ?? [],
  isCircle: !!plan.isCircle,
  isSynSystime: !!plan.isSynSystime,
})

export const taskKey = ({ taskType, targetId, content }: PlanNodeTask) =>
  [taskType, targetId ?? content].join()

/** How the changes of two doctors to one plan are merged. */
export const PLAN_MERGING: EditsOptions<PlanDraft> = {
  names: {
    planName: '管理计划名称',
    planNodes: '节点',
    isCircle: '循环管理计划',
    isSynSystime: '同步系统时间',
  },
  texts: {
    planNodes: (nodes: PlanNode[]) =>
      sortNodes(nodes)
        .map((node) => {
          const tasks = (node.planNodeTaskList ?? []).map(({ content, title }) => title ?? content)
          return `${nodeTimeText(node)}：${tasks.filter(Boolean).join('、')}`
        })
        .join('\n'),
  },
  keyOf: (row: PlanNode | PlanNodeTask) => ('taskType' in row ? taskKey(row) : nodeKey(row as PlanNode)),
  mergeTogether: [['nodeTime', 'nodeTimeType']],
}

/** The first thing that keeps a draft from being saved. */
export function draftFault({ planName, basicTimeTypeDesc, planNodes }: PlanDraft): Fault | undefined {
  if (!planName.trim()) return { field: 'name', text: '请输入管理计划名称' }
  if (!basicTimeTypeDesc) return { field: 'baseline', text: '请先选择基准时间' }
  if (!planNodes.length) return { field: 'nodes', text: '请先添加节点' }
  const empty = planNodes.find((node) => !node.planNodeTaskList?.length)
  return empty && { field: nodeKey(empty), text: '节点任务不能为空' }
}
