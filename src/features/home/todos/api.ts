import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { Patient } from '@/features/patients/api'
import type { Counts } from '../api'

/** The patient and the team of a to-do. */
export interface TodoSubject {
  patientId?: string
  patientName?: string
  sexDesc?: string
  age?: number
  teamId?: string
  teamName?: string
}

/** The holder of a follow-up package whose messages have waited too long. */
export interface FollowupTodo {
  chatRoomId?: string
  unreadCount?: number
  patient?: Patient & { status?: string }
  team?: { id?: string; teamName?: string }
}

/** A personal inquiry with unread messages, or a `FollowupTodo` given the same flat fields. */
export interface InquiryTodo extends TodoSubject, FollowupTodo {
  outTradeNo?: string
  chiefComplaint?: string
  confirmDateStr?: string
  totalFeeYuan?: string
}

/** A missing evaluation, something that a plan waits for, or a data check. */
export interface DailyTodo extends TodoSubject {
  /** The id of an evaluation or plan to-do. */
  ubId?: string
  targetType?: string

  lastTreatmentDate?: string
  lastTreatmentName?: string
  lastEvaluation?: string
  lastEvaluationResult?: string
  descTypeDesc?: string

  /** The ids of the patient's plan and its node, and the plan's name. */
  targetId?: string
  subTargetId?: string
  remark?: string

  /** The id of a data check. */
  recordId?: string
  ruleName?: string
  displayName?: string
  instruction?: string
  exeDataJson?: {
    /** The reasons that the doctor can give for skipping the check. */
    options?: { name: string; code: string; info?: string }[]
    /** The record modules that the patient can be asked for. */
    parseTemp?: { name: string }[]
  }
}

/** What a research case needs from the doctor: to be enrolled, to get its missing data, or something else. */
export type CaseKind = 'groupWait' | 'dataMissing' | 'other'

/** A patient's case in a research project. */
export interface ProjectCase extends TodoSubject {
  caseId: string
  caseCode?: string
  projectName?: string
  createTime?: string
  remark?: string
  /** Whether the doctor may open the patient's page. */
  showLink?: boolean
}

export interface FilterOption {
  dataId: string
  dataName?: string
}

/** The kinds of daily to-dos: missing evaluations, plans that wait for something, and data checks. */
export type DailyKind = 'evaluation' | 'managementPlan' | 'dataInspect'

/** A message about the progress of research projects, as the message centre hands it over. */
export interface ResearchNews {
  projectMessageTitle?: string
  createTime?: string
  detailCopywriting?: string
  /** The table in the message. A row has its values by header, and `patientId` and `teamId` beside them. */
  tableData?: { headers?: string[]; rows?: Record<string, string | number | undefined>[] }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/app/home/consultation': Call<object, { data?: Counts }>
    '/app/home/followup': PagedCall<object, FollowupTodo>
    '/app/home/personal': PagedCall<object, InquiryTodo>
    '/followup/physician/task/operate': Write<{ chatRoomIds: string[]; operateType: 'Ignore' }>

    '/app/home/daily': Call<object, { data?: Counts }>
    '/app/home/daily/param': Call<{ paramType: DailyKind }, { list?: FilterOption[] }>
    '/bi/patientEvaluation/evaluationMissing': PagedCall<{ teamIdList: string[] }, DailyTodo>
    '/app/home/managementPlan': PagedCall<{ teamIdList: string[] }, DailyTodo>
    '/mp/rulingRecord/pc/page': PagedCall<
      { teamList: string[]; timeType: 'SixMonth'; status: 'Wait' },
      DailyTodo
    >
    '/userBacklog/status': Write<{
      ubId?: string
      targetId?: string
      targetType?: string
      resultType: string
      cutoffTime: string | null
      remark: string
    }>
    '/mp/rulingRecord/pc/noProcessing': Write<{
      recordId?: string
      status: string
      remaindDate: string | null
      remark: string
    }>
    '/mp/rulingRecord/pc/remindPatient': Write<{ recordId?: string; teamId?: string; moduleList: string[] }>

    '/app/home/project': Call<object, { data?: Counts }>
    '/vevaru/projectCase/app/home/param': Call<
      { paramType: CaseKind },
      { data?: { projectList?: FilterOption[]; teamList?: FilterOption[] } }
    >
    '/vevaru/projectCase/app/home/caseList': PagedCall<
      { projectIdList: string[]; teamIdList: string[]; searchType: CaseKind },
      ProjectCase
    >
    '/vevaru/projectCase/updateGroupStatus': Write<{
      caseId: string
      groupStatus: 'Group' | 'Deleted'
      remark: string
    }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    researchNews: ResearchNews
  }
}
