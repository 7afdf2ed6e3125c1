import type { Patient } from '@/features/patients/api'
import { linkTo } from '@/urls/links'

export const EVALUATION_TASK = 5
export const PACKAGE_TASK = 6

export const TASK_KINDS = [
  { type: 3, name: '管理计划' },
  { type: PACKAGE_TASK, name: '随访服务包' },
  { type: EVALUATION_TASK, name: '疗效评价' },
  { type: 4, name: '在线接诊' },
  { type: 2, name: '回院提醒' },
  { type: 1, name: '今日入院' },
]

export interface TaskKind {
  type: number
  name: string
  count?: number
}

export interface Task {
  id?: string
  execType?: 'BackHospital' | 'InHospital'
  execTypeDesc?: string
  taskType?: 'SetBaseTime'
  taskTypeDesc?: string
  /** The state of the task; `WaitingDo` while it is open. */
  execStatus?: string
  planPatientId?: string
  targetPlanPatientId?: string
  teamPatientId?: string
  /** How many of the patient's messages have waited too long for an answer. */
  pendingCount?: number
  team?: { id?: string; teamId?: string; teamName?: string }
  patient?: Patient & { isFollowup?: boolean }
}

export const taskLabel = ({ execTypeDesc, taskTypeDesc }: Task) =>
  execTypeDesc === '入院提醒' ? '今日入院' : execTypeDesc || taskTypeDesc

export function taskAddress(task: Task, type: number, teamId: string) {
  const about = { patientId: task.patient?.id, id: task.teamPatientId, source: 'patientList' }
  const { planPatientId, targetPlanPatientId } = task
  const plans = { ...about, planPatientId, teamId, current: 0 }
  if (task.execType) return linkTo('pages/patient/detail', { ...plans, taskId: task.id })
  if (task.taskType === 'SetBaseTime')
    return linkTo('pages/patient/detail', { ...plans, planPatientId: targetPlanPatientId })
  if (type === EVALUATION_TASK) return linkTo('pages/patient/detail', { ...about, teamId, current: 9 })
  if (type === PACKAGE_TASK)
    return linkTo('pages/inquiry/index', { team_id: teamId, patient_id: task.teamPatientId, source: 'order' })
}
