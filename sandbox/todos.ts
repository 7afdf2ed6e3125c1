import type { Counts } from '@/features/home/api'
import type { CaseKind, DailyKind, FilterOption, FollowupTodo, InquiryTodo } from '@/features/home/todos/api'
import { lastEvaluationOf } from './evaluations'
import { ownOrders, yuan } from './orders/order'
import { groupsOf, patientView } from './patients'
import { hospitalReturns, runningPlans } from './plans/appointments'
import { sendReminders } from './reminders'
import { among } from './rows'
import { dateText, daysAgo, timeText } from './seed/dates'
import { inquiriesIn } from './seed/inquiries'
import { groupsIn } from './seed/patientGroups'
import { patientOf, patientsIn, teamPatientOf } from './seed/patients'
import { roomId, roomsIn } from './seed/rooms'
import { teamsIn } from './seed/teams'
import {
  isEvaluated,
  projectCasesIn,
  settledIn,
  todosIn,
  type StoredCase,
  type StoredTodo,
} from './seed/todos'
import { requireRow, paged, refuse, serve, type Context } from './serve'
import { careTeamIds } from './teams/teams'
import { isFromPatient, unreadIn } from './unread'
import { table, type World } from './world'

/** The patient and the team of a to-do, in the fields that the home page's lists have for them. */
export function subjectOf(world: World, { patientId, teamId }: { patientId?: string; teamId?: string }) {
  const { name, sexDesc, age } = patientView(world, patientId ?? '')
  const { teamName } = requireRow(teamsIn(world), teamId)
  return { patientId, patientName: name, sexDesc, age, teamId, teamName }
}

/** The rows about patients whom one of the user's teams still manages. */
export function ofMyPatients<Row extends { patientId?: string; teamId?: string }>(
  context: Context,
  rows: Row[],
) {
  const { world } = context
  const teamIds = careTeamIds(context)
  return rows
    .filter(
      ({ teamId = '', patientId }) =>
        teamIds.includes(teamId) && teamPatientOf(world, teamId, patientId)?.status === 'Bind',
    )
    .map((row) => ({ ...row, ...subjectOf(world, row) }))
}

/** `ofMyPatients` without the patients who have died, for whom nothing is left to do. */
export const ofMyLivingPatients: typeof ofMyPatients = (context, rows) =>
  ofMyPatients(context, rows).filter(({ patientId }) => !patientOf(context.world, patientId)?.isDeath)

export function countsOf(lists: Record<string, unknown[]>): Counts {
  const dataTotalList = Object.entries(lists).map(([name, rows], index) => ({
    name,
    count: rows.length,
    sort: index + 1,
  }))
  return { totalCount: Object.values(lists).flat().length, dataTotalList }
}

const optionsOf = (pairs: [id: string | undefined, name: string | undefined][]): FilterOption[] =>
  [...new Map(pairs)].map(([dataId = '', dataName]) => ({ dataId, dataName }))

const teamOptions = (rows: { teamId?: string; teamName?: string }[]) =>
  optionsOf(rows.map((row) => [row.teamId, row.teamName]))

/** The number of unanswered messages that a doctor has chosen to ignore, by room id. One more brings the to-do back. */
const ignoredIn = table(() => new Map<string, number>())

function followups(context: Context): FollowupTodo[] {
  const { world } = context
  const rooms = roomsIn(world).filter((room) => room.patientId)
  return ofMyPatients(context, rooms).flatMap((room) => {
    const { id, patientId, teamId, teamName, sexDesc } = room
    const patient = requireRow(patientsIn(world), patientId)
    const unreadCount = unreadIn(context, room).filter(isFromPatient).length
    if (!patient.isFollowupVip || !unreadCount || ignoredIn(world).get(id) === unreadCount) return []
    return { chatRoomId: id, unreadCount, patient: { ...patient, sexDesc }, team: { id: teamId, teamName } }
  })
}

const inquiries = (context: Context) =>
  ownOrders(inquiriesIn(context.world), context)
    .filter(({ status }) => status === 'Init' || status === 'Confirm')
    .map((order): InquiryTodo => {
      const room = roomsIn(context.world).find(({ id }) => id === roomId(order.teamId, order.patientId))
      return {
        ...subjectOf(context.world, order),
        unreadCount: room?.unread[context.user.id] ?? 0,
        outTradeNo: order.number,
        chiefComplaint: order.description.chiefComplaint,
        confirmDateStr: timeText(order.confirmedAt ?? order.paidAt),
        totalFeeYuan: yuan(order.fee),
      }
    })

/** To-dos for plans without a baseline, and for recent returns to hospital without a day of admission. */
function planTodos(world: World): StoredTodo[] {
  const withoutBaseline = runningPlans(world)
    .filter(({ issued }) => issued.beginAt === undefined)
    .map(({ about }) => ({ ...about, id: about.targetId, targetType: 'ManagementPlan' }))
  const withoutAdmission = hospitalReturns(world)
    .filter(({ outcome }) => outcome === 'sent' || outcome === 'Done')
    .filter(({ day, inHospitalDate }) => !inHospitalDate && day >= dateText(daysAgo(14)) && day <= dateText())
    .map((row) => ({ ...row, targetType: 'ManagementPlan_BackHospital' }))
  return [...withoutBaseline, ...withoutAdmission].map((row) => ({
    ...row,
    ubId: row.id,
    kind: 'managementPlan',
  }))
}

function openTodos(context: Context) {
  const { world } = context
  const isOpen = ({ id, kind, patientId }: StoredTodo) => {
    if (kind === 'evaluation' && isEvaluated(world, patientId)) return false
    const settled = settledIn(world).get(id)
    return !settled || (!!settled.until && settled.until <= dateText())
  }
  return ofMyLivingPatients(context, [...todosIn(world), ...planTodos(world)].filter(isOpen))
}

const daily = (context: Context, kind: DailyKind, teamIds?: string[]) =>
  openTodos(context).filter((todo) => todo.kind === kind && among(teamIds, todo.teamId))

/** To-dos for patients without an evaluation in the last 90 days, with the result of an older one. */
function missingEvaluations(context: Context, teamIds?: string[]) {
  return daily(context, 'evaluation', teamIds).map((todo) => {
    const last = lastEvaluationOf(context.world, todo.patientId)
    return last ? { ...todo, ...last, descTypeDesc: '距上次评价已超过90天' } : todo
  })
}

function settle(context: Context, id: string | undefined, until?: string | null) {
  settledIn(context.world).set(requireRow(openTodos(context), id).id, { until: until ?? undefined })
  return {}
}

function cases(context: Context, kind?: CaseKind) {
  const { world } = context
  // A patient with the research project's tag is enrolled in it, wherever the tag came from.
  const isEnrolled = ({ teamId, patientId, projectName }: StoredCase) =>
    groupsOf(world, teamPatientOf(world, teamId, patientId)).some(({ name }) => name === projectName)
  const waiting = projectCasesIn(world).filter(({ waitsFor }) => waitsFor && waitsFor === kind)
  const rows =
    kind === 'groupWait'
      ? ofMyLivingPatients(context, waiting).filter((row) => !isEnrolled(row))
      : ofMyPatients(context, waiting)
  return rows.map((row) => ({ ...row, showLink: true }))
}

/** Gives the research project's tag to an enrolled patient, and takes it from an excluded one. */
function matchProjectTag(world: World, { teamId, patientId, projectName, groupStatus }: StoredCase) {
  const tag = groupsIn(world).find((group) => group.teamId === teamId && group.name === projectName)
  const patient = teamPatientOf(world, teamId, patientId)
  if (!tag || !patient) return
  const others = patient.groupIds.filter((id) => id !== tag.id)
  patient.groupIds = groupStatus === 'Group' ? [...others, tag.id] : others
}

export const inquiryCounts = (context: Context) =>
  countsOf({ 随访服务包: followups(context), 个人问诊: inquiries(context) })

export const dailyCounts = (context: Context) =>
  countsOf({
    疗效评价: daily(context, 'evaluation'),
    管理计划: daily(context, 'managementPlan'),
    数据核查: daily(context, 'dataInspect'),
  })

export const projectCounts = (context: Context) =>
  countsOf({
    待入组: cases(context, 'groupWait'),
    数据缺失: cases(context, 'dataMissing'),
    其他: cases(context, 'other'),
  })

const RULES =
  '<h1>规则说明</h1><h2>疗效评价</h2><p>患者开始治疗后尚无疗效评价，或距上次评价已超过90天时，生成一条待办。</p>' +
  '<h2>数据核查</h2><p>系统按规则核查近六个月的病历，发现缺失或超期的检查时，生成一条待办。</p>'

export const todos = serve(
  {
    '/app/home/consultation': (_, context) => ({ data: inquiryCounts(context) }),
    '/app/home/followup': (body, context) => paged(body, followups(context)),
    '/app/home/personal': (body, context) => paged(body, inquiries(context)),
    '/followup/physician/task/operate': ({ chatRoomIds }, context) => {
      const rows = followups(context).filter(({ chatRoomId = '' }) => chatRoomIds.includes(chatRoomId))
      if (!rows.length) refuse(-404, '待办不存在')
      for (const { chatRoomId = '', unreadCount = 0 } of rows)
        ignoredIn(context.world).set(chatRoomId, unreadCount)
      return {}
    },

    '/app/home/daily': (_, context) => ({ data: dailyCounts(context) }),
    '/app/home/daily/param': ({ paramType }, context) => ({ list: teamOptions(daily(context, paramType)) }),
    '/bi/patientEvaluation/evaluationMissing': (body, context) =>
      paged(body, missingEvaluations(context, body.query?.teamIdList)),
    '/app/home/managementPlan': (body, context) =>
      paged(body, daily(context, 'managementPlan', body.query?.teamIdList)),
    '/mp/rulingRecord/pc/page': (body, context) =>
      paged(body, daily(context, 'dataInspect', body.query?.teamList)),
    '/userBacklog/status': ({ ubId, cutoffTime }, context) => settle(context, ubId, cutoffTime),
    '/mp/rulingRecord/pc/noProcessing': ({ recordId, remaindDate }, context) =>
      settle(context, recordId, remaindDate),
    '/mp/rulingRecord/pc/remindPatient': ({ recordId, moduleList }, context) => {
      sendReminders(context, requireRow(openTodos(context), recordId), moduleList)
      return settle(context, recordId)
    },

    '/app/home/project': (_, context) => ({ data: projectCounts(context) }),
    '/vevaru/projectCase/app/home/param': ({ paramType }, context) => {
      const rows = cases(context, paramType)
      const projectList = optionsOf(rows.map((row) => [row.projectId, row.projectName]))
      return { data: { projectList, teamList: teamOptions(rows) } }
    },
    '/vevaru/projectCase/app/home/caseList': ({ query, ...page }, context) =>
      paged(
        page,
        cases(context, query?.searchType).filter(
          (row) => among(query?.projectIdList, row.projectId) && among(query?.teamIdList, row.teamId),
        ),
      ),
    '/vevaru/projectCase/updateGroupStatus': ({ caseId, groupStatus, remark }, { world }) => {
      const row = projectCasesIn(world).find((row) => row.caseId === caseId) ?? refuse(-404, '病例不存在')
      Object.assign(row, { groupStatus, remark, waitsFor: undefined })
      matchProjectTag(world, row)
      return {}
    },
  },
  { metaData: () => ({ RuleDescription: RULES }) },
)
