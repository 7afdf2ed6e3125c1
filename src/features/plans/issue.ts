import { bus } from '@/common/events'
import { isUnfinished } from '@/common/issuedPlans'
import { idsOf, joined, rowsOf } from '@/common/lists'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { namesOf, type NamedRow } from '@/features/patients/namesOf'
import type { ModalOptions } from '@/runtime/dialog'
import { msg } from '@/runtime/toast'
import type { BindManagementPlanModel, ManagementPlan, ManagementPlanPatient, PatientInTeam } from './api'
import { nodeDays, taskKey } from './plan'

/** A patient who is to get a plan, as chosen in a list. */
export type PlanReceiver = NamedRow & { patientId: string }

type Issue = Pick<BindManagementPlanModel, 'managementPlanId' | 'teamId'>

/** All issued plans that were made from a team's plan, in any state; undefined after a failure. */
export async function plansIssuedFrom({ managementPlanId: planId, teamId }: Issue, options?: RequestOptions) {
  const body = { page: 1, size: 9999, query: { planId, teamId } }
  return rowsOf(await request('/management-plan/patient/list', body, options))
}

/** All plans that the team has issued to the patient, in any state; undefined after a failure. */
export const plansOfPatient = async ({ patientId, teamId }: PatientInTeam, options?: RequestOptions) => {
  const body = { page: 1, size: 100, query: { patientId, teamId } }
  return rowsOf(await request('/management-plan/patient/list', body, options))
}

type PatientsInTeam = Pick<BindManagementPlanModel, 'patientIds' | 'teamId'>

/**
 * The plans issued to these patients from any of the given team plans; undefined after a failure. A team's plan can
 * have a thousand patients, so a single patient's own plans are read instead, if they name their team plans.
 */
async function runsAmong(
  planIds: string[],
  { patientIds, teamId }: PatientsInTeam,
  options?: RequestOptions,
) {
  const [patientId, ...others] = patientIds
  if (patientId && !others.length) {
    const plans = await plansOfPatient({ patientId, teamId }, options)
    if (!plans?.some(({ managementPlan }) => !managementPlan?.id))
      return plans?.filter(({ managementPlan }) => planIds.includes(managementPlan?.id ?? ''))
  }
  const runs = planIds.map((managementPlanId) => plansIssuedFrom({ managementPlanId, teamId }, options))
  return joined(await Promise.all(runs))?.filter((run) => patientIds.includes(run.patientId))
}

/** What a plan sends on which day, as a text by which two plans can be compared. */
const contentOf = ({ basicTimeType, planNodes = [] }: ManagementPlan) =>
  [
    basicTimeType,
    ...planNodes
      .flatMap((node) => (node.planNodeTaskList ?? []).map((task) => `${nodeDays(node)},${taskKey(task)}`))
      .sort(),
  ].join('\n')

/**
 * The ids of the plan and of its duplicates: plans of the team with the same name and content. Colleagues may each have
 * made one from the same template.
 */
async function copiesOf({ managementPlanId, teamId }: Issue) {
  const query = { useType: 'Team', teamId } as const
  const plans = rowsOf(await request('/management-plan/list', { page: 1, size: 200, query }))
  if (!plans) return undefined
  const name = plans.find(({ id }) => id === managementPlanId)?.planName
  const others = plans.filter(({ id, planName }) => id !== managementPlanId && planName === name)
  if (!others.length) return [managementPlanId]
  const ids = [managementPlanId, ...idsOf(others)]
  const replies = await Promise.all(ids.map((id) => request('/management-plan/get', { id })))
  const contents = replies.map((reply) => (reply.success && reply.data ? contentOf(reply.data) : undefined))
  return contents.includes(undefined) ? undefined : ids.filter((_id, at) => contents[at] === contents[0])
}

/** The unfinished plans that these patients have from the plan or a duplicate of it; undefined after a failure. */
export async function followersOfCopies(issue: Issue & PatientsInTeam) {
  const ids = await copiesOf(issue)
  return ids && (await runsAmong(ids, issue))?.filter(isUnfinished)
}

/**
 * The ids of the patients to whom the plan is to be issued. If some of them follow it already, the doctor is told their
 * names, and asked whether to issue it to the others.
 */
export async function withoutFollowers(
  ask: (question: ModalOptions) => Promise<boolean>,
  issue: Issue & PatientsInTeam,
) {
  const { patientIds } = issue
  const listed = await followersOfCopies(issue)
  const followers =
    listed && patientIds.flatMap((id) => listed.find(({ patientId }) => patientId === id) ?? [])
  if (!followers?.length) return followers && patientIds
  const others = patientIds.filter((id) => !followers.some(({ patientId }) => patientId === id))
  const idle = followers.filter(({ isPause, beginTime }) => isPause || !beginTime)
  const who = idle.length < followers.length ? namesOf(idle) : ''
  const notice = `${namesOf(followers)}已在执行该管理计划${idle.length ? `，但${who}已暂停或未设置基线` : ''}`
  if (!others.length) return msg(notice)
  const question = { content: `${notice}，发放给其余${others.length}人？`, confirmText: '发放' }
  return (await ask(question)) ? others : undefined
}

/** Whether all days of a plan had passed when it was issued. The patient gets nothing from it. */
const wasTooLate = ({ planPatientTaskStatisticsModel: tasks = {} }: ManagementPlanPatient) =>
  !!tasks.expiredCount && !tasks.pendingCount && !tasks.doneCount && !tasks.unDoneCount

/**
 * Issues a plan to patients. Refused if a colleague has paused the plan meanwhile, since the patients would get
 * nothing. Call `withoutFollowers` before: after a lost reply, some may have the plan already.
 */
export async function issuePlan(model: BindManagementPlanModel) {
  const plan = await request('/management-plan/get', { id: model.managementPlanId })
  if (!plan.success) return plan
  if (plan.data?.status === 'Paused') {
    msg('该管理计划已暂停，启用后方可发放')
    return { success: false }
  }
  const reply = await write(
    '/management-plan/patient/bind',
    { bindManagementPlanModel: model },
    { showLoading: true },
  )
  if (reply.success) bus('planIssued').emit(model)
  return reply
}

/**
 * Names the patients who get nothing from a plan that was just issued: the baseline in their records is too long ago.
 */
export async function tellWhoGetsNothing(
  ask: (notice: ModalOptions) => Promise<boolean>,
  { id, isSynSystime }: ManagementPlan,
  patients: PatientsInTeam,
) {
  if (!isSynSystime) return
  const reading = runsAmong([id], patients, { showError: false })
  const runs = (await reading.catch(ignoreNetworkError)) ?? []
  const late = patients.patientIds.flatMap(
    (patientId) => runs.find((run) => run.patientId === patientId && wasTooLate(run)) ?? [],
  )
  if (!late.length) return
  const content = `按病历中的基线时间，${namesOf(late)}的任务均已过期，不会发送。请核对基线时间。`
  await ask({ content, showCancel: false })
}
