import type { BareCall, Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { Patient } from '@/features/patients/api'

/** The status of a team's plan. A patient's issued plan has an `IssuedStatus`. */
export type PlanStatus = 'InProgress' | 'Paused' | 'ToBeEnabled'
export type NodeTimeUnit = 'Day' | 'Week' | 'Month' | 'Year'
/**
 * How a patient keeps to the visits of a plan: Level1 comes to them, Level2 deviates from them, Level3 is lost to
 * follow-up.
 */
export type VisitStatus = 'Level1' | 'Level2' | 'Level3'
export type TaskType =
  | 'PatientEducation'
  | 'Scale'
  | 'CommonScale'
  | 'Questionnaire'
  | 'Remind'
  | 'MedicalRecordReminder'
  | 'BackHospital'
  | 'InHospital'

/**
 * The message that a task of a plan sends to the patient. For a voice message, `content` is the recording's address and
 * `title` its name.
 */
export interface TaskMessage {
  content?: string
  contentType?: 'Text' | 'Voice'
  title?: string
  extData?: { voiceLength?: number; pictureUrl?: string[] }
}

export interface PlanNodeTask extends TaskMessage {
  /** The task's id. A new task has none until it is saved. */
  id?: string
  taskType?: TaskType
  /** The id of the article or form that the task sends. */
  targetId?: string
  isPlay?: boolean
}

/** A node's distance from the baseline, in days, weeks, months or years. Negative before the baseline. */
export interface NodeTime {
  nodeTimeType?: NodeTimeUnit
  nodeTime?: number
}

export interface PlanNode extends NodeTime {
  id?: string
  planNodeTaskList?: PlanNodeTask[]
}

/** A team's follow-up schedule, or a template of the platform. */
export interface ManagementPlan {
  id: string
  teamId?: string
  planName?: string
  /** The baseline event that the nodes count from. */
  basicTimeType?: string
  basicTimeTypeDesc?: string
  useType?: 'Team' | 'Platform'
  status?: PlanStatus | 'Finished'
  isCircle?: boolean | number
  /** Whether each patient's baseline date is taken from the patient's records. */
  isSynSystime?: boolean
  /** The kind of the plan: "KVRT" for a certified one. */
  codeType?: string
  planNodes?: PlanNode[]
  medicineName?: string
  /** The id of the template from which the plan was made. */
  sourceId?: string
  refId?: string
  isFromShare?: boolean
  fromTeamName?: string
  bindCount?: number
  bindLevel1Count?: number
  bindLevel2Count?: number
  bindLevel3Count?: number
}

export interface PlanContent {
  planNodes: PlanNode[]
  isCircle: boolean
  isSynSystime: boolean
}

export type IssuedStatus = 'NotStarted' | 'InProgress' | 'Paused' | 'Stopped' | 'Finished'

/** A plan as issued to one patient. */
export interface ManagementPlanPatient {
  id: string
  patientId: string
  patient?: Patient
  teamPatient?: { id: string }
  status?: IssuedStatus
  statusDesc?: string
  /** Baseline, visit status and state in one caption, such as "访视偏离". */
  showTitle?: string
  isPause?: boolean
  isStop?: boolean
  isCircle?: boolean | number
  isSynSystime?: boolean
  /** The baseline date. */
  beginTime?: string
  managementPlan?: ManagementPlan
  planPatientTaskStatisticsModel?: TaskStatistics
}

export interface TaskStatistics {
  unDoneCount?: number
  doneCount?: number
  pendingCount?: number
  expiredCount?: number
  execStartTime?: string
  /** For how many whole days the plan has been running. */
  execDuration?: number
}

/** How far a task or node of an issued plan is: waiting, sent, done, expired and so on. */
export type ExecStatus = 'WaitingDo' | 'sent' | 'Done' | 'UnDone' | 'Pause' | 'Stop' | 'Expired'

/** A task of a patient's issued plan. */
export interface PlanPatientTask {
  id: string
  execType?: TaskType
  execTypeDesc?: string
  execStatus?: ExecStatus
  execStatusDesc?: string
  status?: string
  planExecTime?: string
  formRecordId?: string
  /** The id of the medical record that belongs to a reminder to upload records. */
  execTargetId?: string
  extData?: TaskMessage & { inHospitalDate?: string }
}

export interface PlanNodeRemark {
  id?: string
  remark?: string
  createUserId?: string
  createUserName?: string
  createTime?: string
}

/** A node of a patient's issued plan, with its date and tasks. */
export interface PlanPatientNode extends NodeTime {
  id: string
  nodeTimeDesc?: string
  planExecTime?: string
  execStatus?: ExecStatus
  extData?: PlanNodeRemark[]
  managementPlanPatientTasks?: PlanPatientTask[]
}

/** An issued plan as the server gives it to the editor, with its nodes in `nodes`. */
export interface IssuedPlanContent extends Omit<ManagementPlan, 'planNodes'> {
  isPause?: boolean
  nodes?: PlanNode[]
  nodeCount?: number
  startTime?: string
  endTime?: string
}

export interface PlanRecommendation {
  id?: string
  managementPlanRecommendId: string
  /** The recommended template. */
  managementPlanId?: string
  planName?: string
  /** Whether the team already has a plan made from the template. Its id is `managementPlanIdByTeam`. */
  exist?: boolean
  managementPlanIdByTeam?: string
}

/** What the server needs to issue a team's plan to patients. */
export interface BindManagementPlanModel {
  patientIds: string[]
  managementPlanId: string
  /** The follow-up doctor. */
  physicianUserId: string
  teamId: string
  customBeginTime?: string | null
}

export interface PlanPatientQuery {
  teamId?: string
  planId?: string
  patientId?: string
  /** Finds patients without a baseline ("noBeginTime"), or whose plan has not started yet ("notStart"). */
  beginTime?: string
  followUpStatus?: string
  status?: string
}

interface Id {
  id: string
}
export interface PatientInTeam {
  patientId: string
  teamId: string
}
type BaselineQuery = Id & { patientId: string; basicTimeType?: string }

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** The plans of a team. `statusList` is one text: the wanted plan statuses, separated by commas. */
    '/management-plan/list': PagedCall<
      { useType: 'Team'; teamId: string; status?: string; statusList?: string },
      ManagementPlan
    >
    '/management-plan/listTemplate': PagedCall<{ useType: 'Platform'; teamId: string }, ManagementPlan>
    '/management-plan/get': Call<Id, { data?: ManagementPlan }>
    /** The plan that the team has made from a plan shared with it, if there is one. */
    '/management-plan/get-plan': Call<Id & { teamId: string }, { data?: ManagementPlan }>
    '/management-plan/add': Create<{ model: Omit<ManagementPlan, 'id'> }, { data?: ManagementPlan }>
    /**
     * Saves a team's plan. `isSynManagementPlanPatient` tells whether the patients who already have the plan get the
     * change, too.
     */
    '/management-plan/update': Write<{
      model: Id & PlanContent & { planName: string; isSynManagementPlanPatient: boolean }
    }>
    '/management-plan/isBeRelated': BareCall<Id>
    '/management-plan/isInProgress': BareCall<Id>
    '/management-plan/delete': Write<Id>
    '/management-plan/status/update': Write<Id & { status: PlanStatus }>
    '/management-plan/status/updateSynSystime': Write<Id & { isSynSystime: boolean; teamId?: string }>
    '/management-plan/status/updateCircle': Write<Id & { isCircle: boolean }>
    '/management-plan/share': Create<{ planId: string; teamId: string; targetTeamIds: string[] }>

    '/management-plan/patient/bind': Write<{ bindManagementPlanModel: BindManagementPlanModel }>
    '/management-plan/patient/list': PagedCall<PlanPatientQuery, ManagementPlanPatient>
    '/management-plan/patient/list4Sort': PagedCall<PlanPatientQuery, ManagementPlanPatient>
    '/management-plan/patient/delete-patient-list': Write<{
      planId: string
      teamId: string
      patientIdList: string[]
    }>
    '/management-plan/patient/get': Call<Id, { data?: ManagementPlanPatient }>
    /**
     * Finds the plan of a research project that the patient has joined. Without `data`, there is none, or it is the
     * current plan.
     */
    '/management-plan/patient/remind': Call<
      PatientInTeam & { currentPlanId: string },
      { data?: Id & { projectLabel?: string; beginTime?: string } }
    >
    '/management-plan/patient/get-plan': Call<Id, { data?: IssuedPlanContent }>
    '/management-plan/patient/edit-plan': Write<{ model: Id & PlanContent }>
    '/management-plan/patient/delete-plan': Write<Id>
    '/management-plan/patient/isInProgress': BareCall<Id>
    '/management-plan/patient/delete': Write<Id>
    '/management-plan/patient/update-pause-status': Write<Id & { pause: boolean }>
    '/management-plan/patient/update-stop-status': Write<Id & { isStop: true }>
    '/management-plan/patient/update-synsystime-status': Write<Id & { isSynSystime: boolean }>
    '/management-plan/patient/update-circle-status': Write<Id & { isCircle: boolean }>
    /**
     * Looks up a plan's baseline event, such as a discharge, in the patient's records. `data` is as a rule the event's
     * date.
     */
    '/management-plan/patient/get-systime': Call<BaselineQuery, { data?: string | boolean }>
    '/management-plan/patient/syn-systime': Write<BaselineQuery>
    '/management-plan/patient/update-begin-time': Write<Id & { beginTime: string }>
    '/management-plan/patient/node/list': PagedCall<{ planPatientId: string }, PlanPatientNode>
    '/management-plan/patient/node/status-update': Write<{ nodeId: string; status: 'WaitingDo' | 'Pause' }>
    '/management-plan/patient/node/remark/add': Write<{ nodeId: string; remark: string }>
    '/management-plan/patient/node/remark/delete': Write<PlanNodeRemark & { nodeId: string }>
    '/management-plan/patient/task/resend': Write<Id>
    '/management-plan/patient/task/back-hospital/confirm': Write<{
      taskId: string
      backHospitalType: 'Confirm' | 'Postpone'
      postponeTime: string
    }>
    '/management-plan/patient/task/add-in-hospital-date': Write<Id & { inHospitalDate: string }>

    '/managementPlanRecommend/getManagementPlanByPatientId': Call<
      PatientInTeam,
      { data?: PlanRecommendation[] }
    >
    '/managementPlanRecommendPatient/noNotify': Write<{
      managementPlanRecommendPatientVOList: { managementPlanRecommendId: string }[]
      patientId: string
      dateStrType: 'Week' | 'Month'
    }>
  }
}

declare module '@/common/events' {
  interface Events {
    /** Sent after the doctor has issued a plan to patients. */
    planIssued: BindManagementPlanModel
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** Handed to the patient picker, which leaves these patients out: the issued plans of those who follow a plan. */
    selectManagePlanPatientList: ManagementPlanPatient[]
  }
}
