import dayjs from 'dayjs'
import type { PageQuery } from '@/common/server/endpoints'
import type { PlanPatientQuery } from '@/features/plans/api'
import { recordCounters, recordsOfKind } from '../records'
import { requirePatient, requireRight } from '../rights'
import { pick, sorted } from '../rows'
import { dateText, timeText } from '../seed/dates'
import { dueAt, issuedCopy, issuedNodes, issuedPlansIn, type IssuedPlan } from '../seed/issuedPlans'
import { patientsIn } from '../seed/patients'
import { plansIn, withNodeIds } from '../seed/plans'
import { requireRow, paged, refuse, serve, type Context } from '../serve'
import { newId, removeRows, type World } from '../world'
import { deliver } from './deliveries'
import { issuedCopiesOf, issuedView, nodeView, planView, statusOf, visitStatusOf } from './progress'

recordCounters.push((patientId, world) => ({
  managementPlanCount: issuedPlansIn(world).filter((issued) => issued.patientId === patientId).length,
}))

const nodesIn = (world: World) => issuedPlansIn(world).flatMap((issued) => issued.nodes)
const tasksIn = (world: World) => nodesIn(world).flatMap((node) => node.tasks)

function change({ world }: Context, id: string, fields: Partial<IssuedPlan>) {
  Object.assign(requireRow(issuedPlansIn(world), id), fields)
  return {}
}

function remove({ id }: { id: string }, { world }: Context) {
  const gone = requireRow(issuedPlansIn(world), id)
  removeRows(issuedPlansIn(world), (issued) => issued === gone)
  return {}
}

function sendTask(id: string, context: Context) {
  const task = requireRow(tasksIn(context.world), id)
  const issued = issuedPlansIn(context.world).find(({ nodes }) =>
    nodes.some((node) => node.tasks.includes(task)),
  )
  task.outcome = 'sent'
  if (issued) deliver(task, issued, context)
  return {}
}

function fits(query: PlanPatientQuery, issued: IssuedPlan) {
  const start = issued.beginAt === undefined ? 'noBeginTime' : statusOf(issued) === 'NotStarted' && 'notStart'
  const facts = {
    ...issued,
    beginTime: start,
    followUpStatus: visitStatusOf(issued),
    status: statusOf(issued),
  }
  const fields = ['teamId', 'planId', 'patientId', 'beginTime', 'followUpStatus', 'status'] as const
  return fields.every((field) => !query[field] || query[field] === facts[field])
}

function list(body: PageQuery<PlanPatientQuery>, { world }: Context) {
  const rows = issuedPlansIn(world).filter((issued) => fits(body.query ?? {}, issued))
  const page = paged(body, sorted(rows, body.sort, { beginTime: (issued) => issued.beginAt }))
  return { ...page, list: page.list.map((issued) => issuedView(world, issued)) }
}

/** The treatments with whose first day a plan can begin, by baseline. */
const TREATMENTS: Partial<Record<string, string>> = {
  T1_1: '化疗',
  T2_1: '放疗',
  T4: '靶向',
  T5_1: '免疫',
  T6: '手术',
}

/** The baseline from the patient's records: the day of the diagnosis, or of the first treatment of that kind. */
function systemBaseline(world: World, patientId: string, basicTimeType = '') {
  const { diagnosedAt } = requireRow(patientsIn(world), patientId)
  if (basicTimeType === 'Confirmed') return dayjs(diagnosedAt).startOf('day').valueOf()
  const [first] = recordsOfKind(world, patientId, 'Treatment')
    .filter(({ parseTemplateName = '' }) => parseTemplateName === TREATMENTS[basicTimeType])
    .flatMap(({ diagnosisTime }) => diagnosisTime ?? [])
    .sort()
  return first ? dayjs(first).valueOf() : undefined
}

export const issuedPlans = serve({
  '/management-plan/patient/bind': ({ bindManagementPlanModel: model }, context) => {
    const { world } = context
    const plan = requireRow(plansIn(world), model.managementPlanId)
    requireRight(context, model.teamId, 'MaintainManagementPlan')
    if (plan.teamId !== model.teamId) refuse(-400, '该管理计划不属于此团队')
    for (const id of model.patientIds) requirePatient(world, model.teamId, id)

    const running = issuedCopiesOf(world, plan.id).filter(
      (issued) => !['Stopped', 'Finished'].includes(statusOf(issued)),
    )
    const fresh = model.patientIds.filter((id) => !running.some((issued) => issued.patientId === id))
    if (!fresh.length) refuse(-400, '患者已在执行该管理计划')
    if (plan.status === 'ToBeEnabled') plan.status = 'InProgress'
    for (const patientId of fresh) {
      issuedPlansIn(world).unshift({
        ...issuedCopy(newId(world, 'issued'), plan, patientId),
        physicianUserId: model.physicianUserId,
        beginAt: plan.isSynSystime ? systemBaseline(world, patientId, plan.basicTimeType) : undefined,
      })
    }
    return {}
  },

  '/management-plan/patient/list': list,
  '/management-plan/patient/list4Sort': list,

  '/management-plan/patient/delete-patient-list': ({ planId, teamId, patientIdList }, context) => {
    requireRight(context, teamId, 'UpdateManagementPlan')
    removeRows(
      issuedPlansIn(context.world),
      (row) => row.planId === planId && patientIdList.includes(row.patientId),
    )
    return {}
  },

  '/management-plan/patient/get': ({ id }, { world }) => ({
    data: issuedView(world, requireRow(issuedPlansIn(world), id)),
  }),

  '/management-plan/patient/remind': ({ patientId, teamId, currentPlanId }, { world }) => {
    const project = issuedPlansIn(world).find(
      (issued) => fits({ patientId, teamId }, issued) && issued.projectLabel && !issued.isStop,
    )
    if (!project || project.id === currentPlanId) return {}
    const { id, beginTime } = issuedView(world, project)
    return { data: { id, beginTime, projectLabel: project.projectLabel } }
  },

  '/management-plan/patient/get-plan': ({ id }, { world }) => {
    const issued = requireRow(issuedPlansIn(world), id)
    const plan = planView(world, issued.plan)
    const days = issued.nodes.flatMap((node) => dueAt(issued, node) ?? []).map((due) => dateText(due))
    return {
      data: {
        ...pick(plan, 'planName', 'basicTimeType', 'basicTimeTypeDesc'),
        ...pick(issued, 'id', 'isCircle', 'isSynSystime', 'isPause'),
        nodes: issued.nodes.map(({ tasks, remarks: _remarks, ...node }) => ({
          ...node,
          planNodeTaskList: tasks,
        })),
        nodeCount: issued.nodes.length,
        startTime: days[0],
        endTime: days.at(-1),
      },
    }
  },

  '/management-plan/patient/edit-plan': ({ model: { id, planNodes, ...switches } }, context) => {
    const { nodes } = requireRow(issuedPlansIn(context.world), id)
    const edited = withNodeIds(context.world, planNodes)
    return change(context, id, { ...switches, nodes: issuedNodes(id, edited, nodes) })
  },

  '/management-plan/patient/delete-plan': remove,
  '/management-plan/patient/delete': remove,
  '/management-plan/patient/isInProgress': ({ id }, { world }) => ({
    bare: Number(statusOf(requireRow(issuedPlansIn(world), id)) === 'InProgress'),
  }),

  '/management-plan/patient/update-pause-status': ({ id, pause }, context) =>
    change(context, id, { isPause: pause }),
  '/management-plan/patient/update-stop-status': ({ id, isStop }, context) => change(context, id, { isStop }),
  '/management-plan/patient/update-circle-status': ({ id, isCircle }, context) =>
    change(context, id, { isCircle }),
  '/management-plan/patient/update-synsystime-status': ({ id, isSynSystime }, context) =>
    change(context, id, { isSynSystime }),
  '/management-plan/patient/update-begin-time': ({ id, beginTime }, context) =>
    change(context, id, { beginAt: dayjs(beginTime).valueOf() }),

  '/management-plan/patient/get-systime': ({ patientId, basicTimeType }, { world }) => {
    const moment = systemBaseline(world, patientId, basicTimeType)
    return { data: moment ? timeText(moment) : undefined }
  },
  '/management-plan/patient/syn-systime': ({ id, patientId, basicTimeType }, context) =>
    change(context, id, {
      beginAt:
        systemBaseline(context.world, patientId, basicTimeType) ?? refuse(-400, '病历中没有该基线时间'),
    }),

  '/management-plan/patient/node/list': (body, { world }) => {
    const issued = issuedPlansIn(world).find(({ id }) => id === body.query?.planPatientId)
    return paged(body, issued?.nodes.map((node) => nodeView(issued, node)) ?? [])
  },

  '/management-plan/patient/node/status-update': ({ nodeId, status }, { world }) => {
    requireRow(nodesIn(world), nodeId).isPause = status === 'Pause'
    return {}
  },

  '/management-plan/patient/node/remark/add': ({ nodeId, remark }, { world, user }) => {
    const { remarks } = requireRow(nodesIn(world), nodeId)
    removeRows(remarks, (earlier) => earlier.createUserId === user.id)
    const author = { createUserId: user.id, createUserName: user.physician?.name }
    remarks.push({ id: newId(world, 'remark'), remark, ...author, createTime: timeText() })
    return {}
  },

  '/management-plan/patient/node/remark/delete': ({ nodeId, id }, { world, user }) => {
    removeRows(
      requireRow(nodesIn(world), nodeId).remarks,
      (remark) => remark.id === id && remark.createUserId === user.id,
    )
    return {}
  },

  '/management-plan/patient/task/resend': ({ id }, context) => sendTask(id, context),

  '/management-plan/patient/task/back-hospital/confirm': (
    { taskId, backHospitalType, postponeTime },
    context,
  ) => {
    if (backHospitalType === 'Confirm') return sendTask(taskId, context)
    requireRow(tasksIn(context.world), taskId).postponedTo = postponeTime
    return {}
  },

  '/management-plan/patient/task/add-in-hospital-date': ({ id, inHospitalDate }, { world }) => {
    requireRow(tasksIn(world), id).inHospitalDate = inHospitalDate
    return {}
  },
})
