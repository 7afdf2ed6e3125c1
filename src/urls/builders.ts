import { getEnv } from '@/common/environment'
import { setQueryConfig } from '@/common/queryText'
import { withQuery } from '@/runtime/address'
import { linkTo, type LinkQuery } from './links'
import type { Route } from './pageTable'

type Value = string | number | boolean | null | undefined

/** A link with the given values only: 0, false and empty text are left out. */
function link<R extends Route>(route: R, query: LinkQuery<R>): string {
  return withQuery(`/${route}`, Object.fromEntries(Object.entries(query).filter(([, value]) => value)))
}

/** Marks a value that is written whatever it is, 0 and false included. */
const always = (value: Value) => String(value ?? '')

/** An address that a caller may continue with "&…". */
const openEnded = (address: string) => (address.includes('?') ? address : `${address}?`)

const patientFile =
  (route: 'pages/patient/detail' | 'pages/dataManage/detail') =>
  (planPatientId?: Value, patientId?: Value, taskId?: Value, teamId?: Value, id?: Value) =>
    openEnded(link(route, { planPatientId, patientId, taskId, teamId, id }))

/** Addresses of the common destinations. With more than one value, a screen names them and uses `linkTo`. */
export const urls = {
  // Signing in and the doctor's own pages
  login: (cb?: string) => (cb?.includes('noLogin') ? undefined : link('pages/login', { cb })),
  home: () => linkTo('pages/home'),
  identified: () => linkTo('pages/user/identified'),
  userInfo: (userType?: Value, from: Value = 'My', source?: Value) =>
    link('pages/user/userInfo', { userType, from, source }),
  submitSuccess: () => linkTo('pages/user/submitSuccess'),
  physiciandetail: (id?: Value) => link('pages/physician/certification', { id }),
  shareInfo: (id?: Value) => link('pages/physician/share-info', { id }),
  intro: (id?: Value) => link('pages/physician/intro', { id }),
  specialty: (id?: Value) => link('pages/physician/specialty', { id }),
  businessCard: (index?: Value, showTab?: Value) => link('pages/physician/business-card', { index, showTab }),
  onlineReceive: (current: Value, teamId?: Value) =>
    link('pages/user/onlineReceive', { current: always(current), teamId }),
  tradeEarning: (current: Value = 0) => linkTo('pages/user/myBill/list', { current }),
  contact: () => linkTo('pages/user/feedback'),

  // Teams
  teamAdd: (pl: Value, type?: Value, teamId?: Value) =>
    link('pages/team/add', { pl: always(pl), type, teamId }),
  teamedit: (id?: Value, source?: Value) =>
    id ? link('pages/team/user-list', { id, source }) : link('pages/team/add', { source }),
  teamid: (id?: Value, teamType?: Value, from?: Value) =>
    link('pages/team/add-team-user', { id, teamType, from }),
  assistant: (id?: Value, teamAdminUserId?: Value, teamAdminUserName?: Value) =>
    link('pages/team/assistant', { id, teamAdminUserId, teamAdminUserName }),
  /** `query` is a ready query text, such as "teamId=7". */
  MDTTeamDetail: (query = '', operation?: Value) =>
    openEnded(
      withQuery(`/pages/team/mdtTeamDetail${query && `?${query}`}`, { operation: operation || null }),
    ),

  // Patients
  patientlist: () => linkTo('pages/patient/list'),
  patientdetail: patientFile('pages/patient/detail'),
  patientInfo: (id?: Value, tabIndex?: Value, source?: Value, caseId?: Value) =>
    linkTo('pages/patient/info', { id: id || null, tabIndex, source, caseId }),
  patientrecorddetail: (id?: Value, patientId?: Value) =>
    link('pages/patient/recorddetail/detail', { id, patientId }),
  patientgrouplist: (type?: Value) => link('pages/patient/group-list', { type }),
  patientadd: (patientId?: Value) => link('pages/patient/warning/patients', { patientId }),
  requestdetail: (teamPatientId?: Value, patientId?: Value) =>
    link('pages/patient/request-detail', { teamPatientId, patientId }),
  transferRequestDetail: (
    patientId?: Value,
    transferId?: Value,
    toTeamId?: Value,
    transferPatientId?: Value,
  ) => link('pages/patient/detail', { patientId, transferId, toTeamId, transferPatientId }),
  /** Empty text without a patient. */
  ae(
    patientId: Value,
    id?: Value,
    type?: Value,
    fromId?: Value,
    editType?: Value,
    aeName?: Value,
    startDate?: Value,
    ctcaeLevel?: Value,
    teamId?: Value,
  ) {
    if (!patientId) {
      console.error('Error: patientId 不能为空！')
      return ''
    }
    const event = { editType, aeName, startDate, ctcaeLevel, teamId }
    return link('pages/patient/add-ae', { patientId, id, type, fromId: type && fromId, ...event })
  },

  // Plans and forms
  managementplandetail: (id?: Value, source?: Value) => link('pages/management-plan/detail', { id, source }),
  managementplanedit: (id?: Value) => link('pages/management-plan/edit', { id }),
  managementplanshare: (id?: Value, teamId?: Value) =>
    link('pages/management-plan/share-plan', { id, teamId }),
  selectmanagementlist: (teamId?: Value, teamName?: Value) =>
    link('pages/management-plan/select-list', { teamId, teamName }),
  planpatientlist: (planId?: Value, followUpStatus?: Value, teamId?: Value) =>
    link('pages/management-plan/patient-list', { planId, followUpStatus, teamId }),
  patientmanagedetail: (id?: Value) => link('pages/patient/management/detail', { id }),
  patientmanageplanedit: (id?: Value, nodeId?: Value) =>
    link('pages/patient/management/edit', { id, nodeId }),
  formlist: (targetType?: Value, teamId?: Value) =>
    link('pages/management-plan/scale-list', { targetType, teamId }),
  scaledetail: (id?: Value) => link('pages/management-plan/scale-detail', { id }),
  scalerecorddetail: (id?: Value, imChatRoomId?: Value, imMessageId?: Value) =>
    link('pages/management-plan/scale-record-detail', { id, imChatRoomId, imMessageId }),
  symptomscalelist: (patientId?: Value) => link('pages/im/symptom-scale-list', { patientId }),

  // Chat and messages
  inquiry: (
    team_id?: Value,
    patient_id?: Value,
    im_id?: Value,
    source?: Value,
    type?: Value,
    hideFooter?: Value,
  ) => link('pages/inquiry/index', { team_id, patient_id, type, im_id, source, hideFooter }),
  chatRecord: (team_id?: Value, patient_id?: Value, type?: Value, oldName?: Value, endTime?: Value) =>
    link('pages/inquiry/chat-record', { team_id, patient_id, type, oldName, endTime }),
  replytemplate: (type?: Value, timestamp?: Value) => link('pages/reply-template/list', { type, timestamp }),
  sysmessage: (messageType?: Value) => link('pages/message/sys', { messageType }),
  sysmessageNew: (query: LinkQuery<'pages/message/sys'>) => `/pages/message/sys?${setQueryConfig(query)}`,
  teamWeek: (query: LinkQuery<'pages/message/team'>) => `/pages/message/team?${setQueryConfig(query)}`,
  messagebatch: () => linkTo('pages/patient/message/new_batch'),
  newMsgSearch: () => linkTo('pages/search/search-list'),

  // Prescriptions, consultations and orders
  prescription: () => linkTo('pages/inquiry/prescription'),
  addprescription: (
    patientId?: Value,
    prescriptionId?: Value,
    navigateBackDelta?: Value,
    tradeId?: Value,
    source?: Value,
  ) =>
    link('pages/inquiry/add-prescription', { patientId, prescriptionId, navigateBackDelta, tradeId, source }),
  adddiagnose: (patientId?: Value) => link('pages/inquiry/add-diagnose', { patientId }),
  MDTList: () => linkTo('pages/inquiry/mdtList'),
  PhysicianList: (teamId: Value) => linkTo('pages/inquiry/physician-list', { teamId: always(teamId) }),
  selectPhysicianDetail: (userId: Value) =>
    linkTo('pages/inquiry/select-physician-detail', { userId: always(userId) }),
  orderDetail: (id?: Value, type?: Value) => link('pages/order/detail', { id, type }),

  // Articles and viewers
  teachingllist: (teamId?: Value, pageType?: Value) =>
    link('pages/article/teaching-list', { teamId, pageType }),
  teachingdetail: (id?: Value, type?: Value) =>
    link('pages/article/teaching-detail', { id, type: id && type }),
  columndetail: (id?: Value) => link('pages/column-detail', { id }),
  newsList: (parentCategoryId?: Value, id?: Value) =>
    linkTo(
      'pages/news/list',
      parentCategoryId || id ? { parentCategoryId: always(parentCategoryId), id: always(id) } : {},
    ),
  picView: (url: string | undefined, title = '文件预览') =>
    linkTo('pages/picView', { title, url: always(url) }),
  /** No address unless both the page and the user are known. */
  goGpt: (address?: string, userId?: Value, title = '') =>
    address && userId
      ? linkTo('pages/webview', { title, src: withQuery(address, { userId, env: getEnv() }) })
      : undefined,

  // The data manager's workspace
  dataPatient: () => linkTo('pages/dataManage/patient'),
  dataPatientDetail: patientFile('pages/dataManage/detail'),
  dataUser: () => linkTo('pages/dataManage/user'),
  uploadMedocal: (patientId: Value) =>
    linkTo('pages/dataManage/uploadMedical', { patientId: always(patientId) }),
}
