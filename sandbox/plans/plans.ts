import type { PlanRecommendation } from '@/features/plans/api'
import { patientFilters } from '../patients'
import { requireMember, requireRight } from '../rights'
import { sorted } from '../rows'
import { daysAhead } from '../seed/dates'
import { issuedNodes } from '../seed/issuedPlans'
import { patientsIn, teamPatientOf } from '../seed/patients'
import { planSharesIn, plansIn, templateId, withNodeIds, type StoredPlan } from '../seed/plans'
import { memberOf, teamsIn } from '../seed/teams'
import { requireRow, paged, refuse, serve, type Context } from '../serve'
import { newId, removeRows, table, type World } from '../world'
import { issuedCopiesOf, planView, statusOf } from './progress'

patientFilters.push(
  ({ planId }, row, world) =>
    !planId || issuedCopiesOf(world, planId).some((issued) => issued.patientId === row.patientId),
)

function ownPlan(context: Context, id: string) {
  const plan = requireRow(plansIn(context.world), id)
  requireMember(context, plan.teamId)
  return plan
}

const madeFrom = (world: World, sourceId: string, teamId: string) =>
  plansIn(world).find((plan) => plan.teamId === teamId && plan.sourceId === sourceId)

const isRunning = (world: World, planId: string) =>
  issuedCopiesOf(world, planId).some((issued) => !['Stopped', 'Finished'].includes(statusOf(issued)))

/** The plan templates that are recommended to patients with this disease, by treatment. */
const recommendedFor = (disease: string): Record<string, string[]> => ({
  靶向治疗: disease === '肺癌' ? [templateId('targeted')] : [],
  化疗: [templateId('chemo'), templateId('nutrition')],
  免疫治疗: [templateId('immune')],
  手术: [templateId('surgery')],
})

/** Until when a recommended plan is not offered again, by the recommendation's id. */
const mutesIn = table(() => new Map<string, number>())

function recommendations(world: World, patientId: string, teamId: string): PlanRecommendation[] {
  const { course, isDeath } = requireRow(patientsIn(world), patientId)
  if (isDeath || teamPatientOf(world, teamId, patientId)?.status !== 'Bind') return []
  return course.treatments
    .flatMap((treatment) => recommendedFor(course.disease)[treatment] ?? [])
    .flatMap((managementPlanId) => {
      const id = `${managementPlanId}-for-${patientId}`
      const own = madeFrom(world, managementPlanId, teamId)
      const follows = issuedCopiesOf(world, own?.id).some((issued) => issued.patientId === patientId)
      if (follows || (mutesIn(world).get(id) ?? 0) > Date.now()) return []
      return {
        id,
        managementPlanRecommendId: id,
        managementPlanId,
        planName: requireRow(plansIn(world), managementPlanId).planName,
        exist: !!own,
        managementPlanIdByTeam: own?.id,
      }
    })
}

export const plans = serve({
  '/management-plan/list': (body, { world, user }) => {
    const { teamId, status, statusList } = body.query ?? {}
    const statuses = (status || statusList)?.split(',')
    const rows = plansIn(world)
      .filter((plan) => plan.teamId === teamId && memberOf(world, teamId, user.id))
      .filter((plan) => !statuses || statuses.includes(plan.status ?? ''))
      .map((plan) => planView(world, plan))
    return paged(body, sorted(rows, body.sort, { bindCount: (plan) => plan.bindCount }))
  },

  '/management-plan/listTemplate': (body, { world }) => {
    const shared = planSharesIn(world)
      .filter((share) => share.teamId === body.query?.teamId)
      .map((share) => requireRow(plansIn(world), share.planId))
    const rows = [
      ...[...new Set(shared)].map((plan) => ({
        ...plan,
        isFromShare: true,
        fromTeamName: requireRow(teamsIn(world), plan.teamId).teamName,
      })),
      ...plansIn(world).filter((plan) => plan.useType === 'Platform'),
    ]
    return paged(
      body,
      rows.map((plan) => planView(world, plan)),
    )
  },

  '/management-plan/get': ({ id }, { world }) => ({ data: planView(world, requireRow(plansIn(world), id)) }),

  '/management-plan/get-plan': ({ id, teamId }, { world }) => {
    const own = madeFrom(world, id, teamId)
    return { data: own && planView(world, own) }
  },

  '/management-plan/add': ({ model }, context) => {
    const { world } = context
    requireRight(context, model.teamId, 'UpdateManagementPlan')
    const planNodes = withNodeIds(world, model.planNodes)
    const plan: StoredPlan = { ...model, planNodes, id: newId(world, 'plan'), status: 'ToBeEnabled' }
    plansIn(world).unshift(plan)
    return { data: planView(world, plan) }
  },

  '/management-plan/update': ({ model: { isSynManagementPlanPatient, ...changes } }, context) => {
    const planNodes = withNodeIds(context.world, changes.planNodes)
    const plan = Object.assign(ownPlan(context, changes.id), changes, { planNodes })
    for (const issued of isSynManagementPlanPatient ? issuedCopiesOf(context.world, plan.id) : []) {
      const { isCircle, isSynSystime } = changes
      Object.assign(issued, {
        isCircle,
        isSynSystime,
        nodes: issuedNodes(issued.id, planNodes, issued.nodes),
      })
    }
    return {}
  },

  '/management-plan/isBeRelated': ({ id }, { world }) => ({ bare: issuedCopiesOf(world, id).length > 0 }),
  '/management-plan/isInProgress': ({ id }, { world }) => ({ bare: isRunning(world, id) }),

  '/management-plan/delete': ({ id }, context) => {
    const { world } = context
    if (isRunning(world, ownPlan(context, id).id)) refuse(-400, '该管理计划正在执行中')
    removeRows(plansIn(world), (plan) => plan.id === id)
    removeRows(planSharesIn(world), (share) => share.planId === id)
    return {}
  },

  '/management-plan/status/update': ({ id, status }, context) => {
    ownPlan(context, id).status = status
    for (const issued of issuedCopiesOf(context.world, id)) issued.isPause = status === 'Paused'
    return {}
  },

  '/management-plan/status/updateSynSystime': ({ id, isSynSystime }, context) => {
    for (const each of [ownPlan(context, id), ...issuedCopiesOf(context.world, id)])
      each.isSynSystime = isSynSystime
    return {}
  },

  '/management-plan/status/updateCircle': ({ id, isCircle }, context) => {
    for (const each of [ownPlan(context, id), ...issuedCopiesOf(context.world, id)]) each.isCircle = isCircle
    return {}
  },

  '/management-plan/share': ({ planId, targetTeamIds }, context) => {
    const plan = ownPlan(context, planId)
    requireRight(context, plan.teamId, 'shareManagementPlan')
    const share = { planId: plan.id, byUserId: context.user.id, sharedAt: Date.now() }
    planSharesIn(context.world).unshift(...targetTeamIds.map((teamId) => ({ ...share, teamId })))
    return {}
  },

  '/managementPlanRecommend/getManagementPlanByPatientId': ({ patientId, teamId }, { world }) => ({
    data: recommendations(world, patientId, teamId),
  }),

  '/managementPlanRecommendPatient/noNotify': (body, { world }) => {
    for (const { managementPlanRecommendId } of body.managementPlanRecommendPatientVOList)
      mutesIn(world).set(managementPlanRecommendId, daysAhead(body.dateStrType === 'Week' ? 7 : 30))
    return {}
  },
})
