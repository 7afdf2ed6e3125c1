import type { Route } from './pageTable'

/** The query names of each route that takes any, in the order of the page table. */
// prettier-ignore
export interface RouteQueries {
  'pages/webview': 'src' | 'title' | 'iscustom'
  'pages/custom-webview': 'src'
  'pages/picView': 'title' | 'url'
  'pages/login': 'cb'
  'pages/column-detail': 'id'

  'pages/article/teaching-list': 'teamId' | 'pageType'
  'pages/article/teaching-detail': 'id' | 'type'

  'pages/commonpage/index': 'type'

  'pages/dataManage/detail': 'planPatientId' | 'patientId' | 'taskId' | 'teamId' | 'id' | 'source'
  'pages/dataManage/uploadMedical': 'patientId'

  'pages/im/symptom-scale-list': 'patientId'

  'pages/inquiry/index': 'team_id' | 'patient_id' | 'type' | 'im_id' | 'source' | 'hideFooter' | 'lastId'
  'pages/inquiry/chat-record': 'team_id' | 'patient_id' | 'type' | 'oldName' | 'endTime'
  'pages/inquiry/add-prescription': 'patientId' | 'prescriptionId' | 'navigateBackDelta' | 'tradeId' | 'source'
  'pages/inquiry/add-diagnose': 'patientId'
  'pages/inquiry/select-physician-detail': 'userId'
  'pages/inquiry/physician-list': 'teamId'

  'pages/management-plan/scale-detail': 'id'
  'pages/management-plan/scale-record-detail': 'id' | 'imChatRoomId' | 'imMessageId'
  'pages/management-plan/patient-list': 'planId' | 'followUpStatus' | 'teamId'
  'pages/management-plan/detail': 'id' | 'source'
  'pages/management-plan/share-plan': 'id' | 'teamId'
  'pages/management-plan/select-list': 'teamId' | 'teamName'
  'pages/management-plan/edit': 'id'
  'pages/management-plan/scale-list': 'targetType' | 'teamId'

  'pages/message/sys': 'messageType'
  'pages/message/team': 'teamId'

  'pages/news/list': 'parentCategoryId' | 'id'

  'pages/order/detail': 'id' | 'type'

  'pages/patient/group-list': 'type'
  'pages/patient/request-detail': 'teamPatientId' | 'patientId'
  'pages/patient/detail': 'planPatientId' | 'patientId' | 'taskId' | 'teamId' | 'id' | 'source' | 'transferId' | 'toTeamId' | 'transferPatientId'
  'pages/patient/info': 'id' | 'tabIndex' | 'source' | 'caseId'
  'pages/patient/add-ae': 'patientId' | 'id' | 'type' | 'fromId' | 'editType' | 'aeName' | 'startDate' | 'ctcaeLevel' | 'teamId'
  'pages/patient/manage/tag/tag': 'source'
  'pages/patient/management/detail': 'id'
  'pages/patient/management/edit': 'id' | 'nodeId'
  'pages/patient/recorddetail/detail': 'id' | 'patientId'
  'pages/patient/warning/patients': 'patientId'

  'pages/physician/certification': 'id'
  'pages/physician/business-card': 'index' | 'showTab'
  'pages/physician/share-info': 'id'
  'pages/physician/intro': 'id' | 'intro'
  'pages/physician/specialty': 'id' | 'specialty'

  'pages/reply-template/list': 'type' | 'timestamp'

  'pages/team/add': 'pl' | 'type' | 'teamId' | 'source'
  'pages/team/assistant': 'id' | 'teamAdminUserId' | 'teamAdminUserName'
  'pages/team/user-list': 'id' | 'source'
  'pages/team/mdtTeamDetail': 'teamId' | 'tradeId' | 'source' | 'operation'
  'pages/team/add-team-user': 'id' | 'teamType' | 'from'

  'pages/user/userInfo': 'userType' | 'from' | 'source'
  'pages/user/onlineReceive': 'current' | 'teamId'
  'pages/user/myBill/list': 'current'
}

/** A shared link may add `shareKey` to any route. */
export type QueryName<R extends Route> = 'shareKey' | (R extends keyof RouteQueries ? RouteQueries[R] : never)
