import type { DailyKind, DailyTodo } from './api'

/** A reason for skipping a to-do. */
export interface Reason {
  name: string
  code: string
}

/** The reasons for skipping a to-do that a doctor can choose from, and the lines that explain them. */
export interface Reasons {
  list: Reason[]
  explanation: string[]
}

/** The doctor's decision to skip a to-do: the reason, and a remark. */
export interface Dismissal {
  code: string
  /** The day on which the to-do comes back. */
  day: string | null
  remark: string
}

/** The type of a plan's to-do about a patient who is due back in hospital. */
export const BACK_TO_HOSPITAL = 'ManagementPlan_BackHospital'
const LOSS = { name: '患者失访', code: 'Loss' }

const EVALUATION: Reasons = {
  list: [{ name: '未到评估日期', code: 'Arrived' }, LOSS],
  explanation: [
    '若选择未到评价日期，则会在自定义日期之后再次计算；',
    '若选择患者失访，则不会再针对该患者进行计算',
  ],
}

const PLAN: Reasons = {
  list: [{ name: '暂不开启', code: 'Arrived' }, LOSS],
  explanation: ['若选择暂不开启，会在自定义日期之后再次提醒；', '若选择患者失访，则不会再针对该患者进行提醒'],
}

const ADMISSION: Reasons = {
  list: [
    { name: '未到入院时间', code: 'NotArrivedHospitalTime' },
    { name: '无需回院', code: 'NoNeedBackHospital' },
    LOSS,
  ],
  explanation: [
    '若选择未到入院时间、无需回院，则不会再针对该管理',
    '计划进行提醒；若选择患者失访，则不会再针对该患者',
    '进行提醒',
  ],
}

/**
 * Returns a function that gives the reasons for skipping a to-do. If a to-do has none of its own, those of the last one
 * that had some apply.
 */
export function createReasonBook() {
  const inForce = { evaluation: EVALUATION.list, dataInspect: [] as Reason[] }

  return (kind: DailyKind, row: DailyTodo): Reasons => {
    if (kind === 'managementPlan') return row.targetType === BACK_TO_HOSPITAL ? ADMISSION : PLAN
    const options = row.exeDataJson?.options ?? []
    if (options.length) inForce[kind] = options
    const explanation = kind === 'evaluation' ? EVALUATION.explanation : options.map(({ info = '' }) => info)
    return { list: inForce[kind], explanation }
  }
}

/**
 * Whether the doctor has to choose the day on which the to-do comes back. Only the first reason asks for it, unless
 * that reason is an admission that has not come yet.
 */
export const asksForDay = (list: Reason[], position?: number) =>
  position === 0 && list[0]?.code !== 'NotArrivedHospitalTime'
