import { setQueryConfig } from '@/common/queryText'
import { withQuery } from '@/runtime/address'
import { goGpt } from '../goGpt'
import { linkTo, type LinkQuery } from '../links'
import type { QueryName, Route } from '../pageTable'

type Values<Name extends string> = Partial<Record<Name, string | number | boolean | null>>

/**
 * Gives the function that makes a route's address. Its values have names, so that none can be taken for another; the
 * address has them in the order of `names`. Empty text, 0 and false are left out, except for the names in `always`,
 * which says what stands for a missing one.
 */
const to =
  <R extends Route, Name extends QueryName<R> = never>(
    route: R,
    names: readonly Name[] = [],
    always: Values<NoInfer<Name>> = {},
  ) =>
  (values: Values<Name> = {}) => {
    const valueOf = (name: Name) => (name in always ? (values[name] ?? always[name]) : values[name] || null)
    return withQuery(`/${route}`, Object.fromEntries(names.map((name) => [name, valueOf(name)])))
  }

/** Makes an address end in "?" if it has no query, so that a caller may continue it with "&…". */
const openEnded =
  <Given extends unknown[]>(build: (...given: Given) => string) =>
  (...given: Given) =>
    build(...given).replace(/^[^?]*$/, '$&?')

const PATIENT_FILE = ['planPatientId', 'patientId', 'taskId', 'teamId', 'id'] as const
const toAe = to('pages/patient/add-ae', [
  'patientId',
  'id',
  'type',
  'fromId',
  'editType',
  'aeName',
  'startDate',
  'ctcaeLevel',
  'teamId',
])

/** The common destinations by name. Screens use `linkTo`, which knows every page. */
export const urls = {
  // The sign-in page and the doctor's own pages
  login: ({ cb = '' } = {}) => (cb.includes('noLogin') ? undefined : to('pages/login', ['cb'])({ cb })),
  home: to('pages/home'),
  identified: to('pages/user/identified'),
  userInfo: ({ userType, from = 'My', source }: Values<'userType' | 'from' | 'source'> = {}) =>
    to('pages/user/userInfo', ['userType', 'from', 'source'])({ userType, from, source }),
  submitSuccess: to('pages/user/submitSuccess'),
  physiciandetail: to('pages/physician/certification', ['id']),
  shareInfo: to('pages/physician/share-info', ['id']),
  intro: to('pages/physician/intro', ['id']),
  specialty: to('pages/physician/specialty', ['id']),
  businessCard: to('pages/physician/business-card', ['index', 'showTab']),
  onlineReceive: to('pages/user/onlineReceive', ['current', 'teamId'], { current: '' }),
  tradeEarning: to('pages/user/myBill/list', ['current'], { current: 0 }),
  contact: to('pages/user/feedback'),

  // Pages about teams
  teamAdd: to('pages/team/add', ['pl', 'type', 'teamId'], { pl: '' }),
  teamedit: (team: Values<'id' | 'source'> = {}) =>
    team.id ? to('pages/team/user-list', ['id', 'source'])(team) : to('pages/team/add', ['source'])(team),
  teamid: to('pages/team/add-team-user', ['id', 'teamType', 'from']),
  assistant: to('pages/team/assistant', ['id', 'teamAdminUserId', 'teamAdminUserName']),
  MDTTeamDetail: openEnded(to('pages/team/mdtTeamDetail', ['teamId', 'tradeId', 'source', 'operation'])),

  // Pages about patients
  patientlist: to('pages/patient/list'),
  patientdetail: openEnded(to('pages/patient/detail', PATIENT_FILE)),
  patientInfo: ({ id, tabIndex, source, caseId }: LinkQuery<'pages/patient/info'> = {}) =>
    linkTo('pages/patient/info', { id: id || null, tabIndex, source, caseId }),
  patientrecorddetail: to('pages/patient/recorddetail/detail', ['id', 'patientId']),
  patientgrouplist: to('pages/patient/group-list', ['type']),
  patientadd: to('pages/patient/warning/patients', ['patientId']),
  requestdetail: to('pages/patient/request-detail', ['teamPatientId', 'patientId']),
  transferRequestDetail: to('pages/patient/detail', [
    'patientId',
    'transferId',
    'toTeamId',
    'transferPatientId',
  ]),
  /** The page of a patient's adverse event; empty text without a patient. */
  ae(event: NonNullable<Parameters<typeof toAe>[0]>) {
    if (event.patientId) return toAe({ ...event, fromId: event.type && event.fromId })
    console.error('Error: patientId 不能为空！')
    return ''
  },

  // Pages about plans and forms
  managementplandetail: to('pages/management-plan/detail', ['id', 'source']),
  managementplanedit: to('pages/management-plan/edit', ['id']),
  managementplanshare: to('pages/management-plan/share-plan', ['id', 'teamId']),
  selectmanagementlist: to('pages/management-plan/select-list', ['teamId', 'teamName']),
  planpatientlist: to('pages/management-plan/patient-list', ['planId', 'followUpStatus', 'teamId']),
  patientmanagedetail: to('pages/patient/management/detail', ['id']),
  patientmanageplanedit: to('pages/patient/management/edit', ['id', 'nodeId']),
  formlist: to('pages/management-plan/scale-list', ['targetType', 'teamId']),
  scaledetail: to('pages/management-plan/scale-detail', ['id']),
  scalerecorddetail: to('pages/management-plan/scale-record-detail', ['id', 'imChatRoomId', 'imMessageId']),
  symptomscalelist: to('pages/im/symptom-scale-list', ['patientId']),

  // Pages of the chat and the messages
  inquiry: to('pages/inquiry/index', ['team_id', 'patient_id', 'type', 'im_id', 'source', 'hideFooter']),
  chatRecord: to('pages/inquiry/chat-record', ['team_id', 'patient_id', 'type', 'oldName', 'endTime']),
  replytemplate: to('pages/reply-template/list', ['type', 'timestamp']),
  sysmessage: to('pages/message/sys', ['messageType']),
  sysmessageNew: (query: LinkQuery<'pages/message/sys'>) => `/pages/message/sys?${setQueryConfig(query)}`,
  teamWeek: (query: LinkQuery<'pages/message/team'>) => `/pages/message/team?${setQueryConfig(query)}`,
  messagebatch: to('pages/patient/message/new_batch'),
  newMsgSearch: to('pages/search/search-list'),

  // Pages about prescriptions, consultations and orders
  prescription: to('pages/inquiry/prescription'),
  addprescription: to('pages/inquiry/add-prescription', [
    'patientId',
    'prescriptionId',
    'navigateBackDelta',
    'tradeId',
    'source',
  ]),
  adddiagnose: to('pages/inquiry/add-diagnose', ['patientId']),
  MDTList: to('pages/inquiry/mdtList'),
  PhysicianList: to('pages/inquiry/physician-list', ['teamId'], { teamId: '' }),
  selectPhysicianDetail: to('pages/inquiry/select-physician-detail', ['userId'], { userId: '' }),
  orderDetail: to('pages/order/detail', ['id', 'type']),

  // Pages that show articles, pictures and files
  teachingllist: to('pages/article/teaching-list', ['teamId', 'pageType']),
  teachingdetail: ({ id, type }: Values<'id' | 'type'> = {}) =>
    to('pages/article/teaching-detail', ['id', 'type'])({ id, type: id && type }),
  columndetail: to('pages/column-detail', ['id']),
  newsList: ({ parentCategoryId = '', id = '' }: Values<'parentCategoryId' | 'id'> = {}) =>
    linkTo('pages/news/list', parentCategoryId || id ? { parentCategoryId, id } : {}),
  picView: to('pages/picView', ['title', 'url'], { title: '文件预览', url: '' }),
  goGpt,

  // Pages of the data manager's workspace
  dataPatient: to('pages/dataManage/patient'),
  dataPatientDetail: openEnded(to('pages/dataManage/detail', PATIENT_FILE)),
  dataUser: to('pages/dataManage/user'),
  uploadMedocal: to('pages/dataManage/uploadMedical', ['patientId'], { patientId: '' }),
}
