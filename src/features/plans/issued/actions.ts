import dayjs from 'dayjs'
import { isUnfinished } from '@/common/issuedPlans'
import { inactiveReason } from '@/features/patients/active'
import type { PatientProfile } from '@/features/patients/api'
import { linkTo } from '@/urls/links'
import type { ManagementPlanPatient, PlanPatientNode, PlanPatientTask } from '../api'
import { isFormTask } from '../tasks'

/** The patient whose plans are shown, and the page that shows them. */
export interface PlansContext {
  patient?: Pick<PatientProfile, 'id' | 'name' | 'status' | 'isDeath'>
  /** Whether the page shows the patient of a transfer request. */
  isTransfer?: boolean
  /** The kind of page from which this one was opened. From a case file or an order, plans can only be read. */
  source?: string
}

const isLookUp = ({ source }: PlansContext) => source === 'case' || source === 'order'

/**
 * Whether the doctor can end a plan, also if the patient has died or left the team: it would go on sending reminders.
 */
export const canStop = (context: PlansContext, plan: ManagementPlanPatient) =>
  !!context.patient && !context.isTransfer && !isLookUp(context) && isUnfinished(plan)

/** Whether the team may change the patient's plans. If a plan is given, it must not be stopped. */
export const canOperate = (context: PlansContext, plan?: ManagementPlanPatient) =>
  !!context.patient &&
  !inactiveReason(context.patient) &&
  !context.isTransfer &&
  !isLookUp(context) &&
  plan?.status !== 'Stopped'

/** The text that says why the patient's plans can't be changed: the patient has died or left the team. */
export function refusalFor({ patient }: PlansContext) {
  if (patient?.isDeath) return '该患者已经死亡无法操作'
  if (patient?.status === 'UnBind') return '该患者已经解绑无法操作'
}

export const planShownFirst = (plans: ManagementPlanPatient[]) =>
  plans.find(({ status }) => status === 'InProgress' || status === 'Paused') ?? plans[0]

/** The first node that is due today or later. If all have passed, the first of all. */
export const nextNode = (nodes: PlanPatientNode[], today: number) =>
  nodes.find(({ planExecTime }) => planExecTime && !dayjs(planExecTime).isBefore(today, 'day')) ?? nodes[0]

export const canPauseNode = (node: PlanPatientNode) =>
  !!node.managementPlanPatientTasks?.some((task) => task.status !== 'Done')

/** The day on which the patient is to be admitted, once a back-to-hospital task of the node has one. */
export const admissionOf = (node: PlanPatientNode) =>
  node.managementPlanPatientTasks
    ?.filter((task) => task.execType === 'BackHospital' && task.extData?.inHospitalDate)
    .at(-1)?.extData?.inHospitalDate

export const wasSent = ({ execStatus }: PlanPatientTask) => execStatus === 'sent' || execStatus === 'Done'

/** What decides, besides the task itself, which actions a task offers. */
export interface TaskSetting {
  context: PlansContext
  plan: ManagementPlanPatient
  /** The current time by the server's clock. */
  today: number
  admission?: string
}

export type TaskAction = 'send' | 'confirm' | 'admit' | 'appointment'

/** An expired task can still be sent for this many days after its date. */
export const EXPIRED_DAYS = 30

function isClosed(task: PlanPatientTask, { plan, today }: TaskSetting) {
  const { execStatus, execType, planExecTime } = task
  // A back-to-hospital task that was sent stays open, also after the plan has ended: the date of admission can still be
  // entered or corrected.
  if (execType === 'BackHospital' && wasSent(task)) return false
  if (plan.status === 'Finished' || plan.managementPlan?.status === 'Finished') return true
  if (execStatus === 'Done') return true
  return (
    execStatus === 'Expired' && dayjs(today).diff(dayjs(planExecTime).startOf('day'), 'day') > EXPIRED_DAYS
  )
}

/** What the footer of a task card offers. */
export function taskActions(task: PlanPatientTask, setting: TaskSetting): TaskAction[] {
  const { context, plan, admission } = setting
  const isReturn = task.execType === 'BackHospital'
  const isBooked = isReturn && task.execStatus === 'sent' && admission
  if (isClosed(task, setting) || isLookUp(context) || !(canOperate(context, plan) || isBooked)) return []
  if (!isReturn) return ['send']
  if (task.execStatus === 'WaitingDo' || task.execStatus === 'Expired') return ['confirm']
  if (!wasSent(task)) return []
  return [
    ...(task.extData?.inHospitalDate ? [] : ['admit' as const]),
    ...(admission ? ['appointment' as const] : []),
  ]
}

/** The address of the patient's form or upload that belongs to a task. */
export function taskAddress(task: PlanPatientTask, { patient, isTransfer }: PlansContext) {
  if (task.execStatus === 'Done') return undefined
  if (isFormTask(task.execType) && task.formRecordId)
    return linkTo('pages/management-plan/scale-record-detail', {
      id: task.formRecordId,
      // The plans of a transfer request's patient show only while the request waits for its review, so its status is
      // Submit.
      reviewStatus: isTransfer ? 'Submit' : undefined,
    })
  if (task.execType === 'MedicalRecordReminder' && patient)
    return linkTo('pages/patient/info', {
      id: patient.id,
      tabIndex: 0,
      source: 'case',
      caseId: task.execTargetId,
    })
}
