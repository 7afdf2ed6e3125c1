import { formatDate } from '@/common/dates'
import { groupBy } from '@/common/grouping'
import { NetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { isUnchanged } from '@/composables/unchanged'
import { loadNewest, type Loader } from '@/composables/useLoader'
import type { Screen } from '@/composables/useScreen'
import type { PageTeam } from '@/composables/useTeam'
import { nameOf, namesOf } from '@/features/patients/namesOf'
import { msg } from '@/runtime/toast'
import type { IssuedPlanContent, ManagementPlan, ManagementPlanPatient } from './api'
import { plansIssuedFrom } from './issue'
import { admissionDays, tasksOf } from './issued/baseline'
import { namedDays } from './issued/namedDays'

const COVERED = { showLoading: true }

type Shown = Pick<ManagementPlan & IssuedPlanContent, 'planName' | 'status' | 'planNodes' | 'nodes'>

interface Asker {
  screen: Screen
  team: PageTeam
  plan: Loader<Shown>
}

/**
 * Added to the question before issued plans are deleted. Names the dates of admission still to come, which are deleted
 * with the plans.
 */
async function admissionsText(runs: readonly Pick<ManagementPlanPatient, 'id' | 'patient'>[]) {
  const days = await namedDays(runs, (nodes) => admissionDays(tasksOf(nodes)))
  return days && `\n以下入院预约也将被删除：\n${days}`
}

const contentOf = ({ planName, status, planNodes, nodes }: Shown) => [planName, status, planNodes, nodes]

/**
 * Deletes a team's or a patient's plan, unless it is being carried out or has changed meanwhile. True once the plan is
 * deleted.
 */
export async function deleteIdlePlan(
  owner: '/management-plan' | '/management-plan/patient',
  id: string,
  { screen, team, plan }: Asker,
) {
  const shown = plan.data
  const reply = await request(`${owner}/isInProgress`, { id })
  if (!reply.success) return false
  // The whole reply tells whether the plan is being carried out. Only `false` or 0 means that it is not.
  const { bare = true } = reply
  if (bare) {
    await screen.ask({ content: '该管理计划正在执行中,暂时无法删除', showCancel: false })
    return false
  }
  const admissions = owner === '/management-plan/patient' ? await admissionsText([{ id }]) : ''
  const content = `确定删除该管理计划？${admissions}`
  const confirmed = await screen.ask({ content })
  if (!confirmed || !(await team.require('UpdateManagementPlan'))) return false
  if (!shown) return false
  if (!(await isUnchanged(shown, loadNewest(plan), contentOf, '该管理计划已有变化'))) return false
  try {
    return (await write(`${owner}/delete`, { id }, COVERED)).success
  } catch (error) {
    if (error instanceof NetworkError) msg('删除异常！')
    throw error
  }
}

/**
 * Deletes a patient's plan from its editor, even while the plan is being carried out. Only doctors with the permission
 * can open the editor.
 */
export async function deleteIssuedFromEditor(id: string, screen: Screen) {
  const content = `确定删除患者的此管理计划？${await admissionsText([{ id }])}`
  if (!(await screen.ask({ content }))) return false
  return (await write('/management-plan/patient/delete-plan', { id }, COVERED)).success
}

/** The patient's name with the baseline of the issued plan: "林半夏（58岁，基线时间2025-03-09）". */
const runText = ({ patient, beginTime }: ManagementPlanPatient) =>
  nameOf(patient, beginTime ? `基线时间${formatDate(beginTime)}` : '未设置基线时间')

/**
 * Deletes the ticked issued plans, all made from one team plan. Other issued plans of the same patients stay. True once
 * the ticked ones are gone, even if somebody else has deleted them.
 */
export async function deleteIssuedPlans(
  ticked: readonly ManagementPlanPatient[],
  plan: { managementPlanId: string; teamId: string },
  screen: Screen,
) {
  const runs = await plansIssuedFrom(plan)
  if (!runs) return false
  const rows = ticked.filter(({ id }) => runs.some((run) => run.id === id))
  const staying = runs.filter(({ id }) => !rows.some((row) => row.id === id))
  const keepsAnother = ({ patientId }: ManagementPlanPatient) =>
    staying.some((run) => run.patientId === patientId)
  const some = rows.filter(keepsAnother)
  const leaving = groupBy(
    rows.filter((row) => !keepsAnother(row)),
    ({ patientId }) => patientId,
  )
  const content = [
    leaving.length && `删除后这些患者将与此管理计划解绑：${namesOf(leaving.map(({ items }) => items[0]))}`,
    some.length && `仅删除所选的这一次，患者的其他执行记录保留：${some.map(runText).join('、')}`,
  ]
  const question = {
    title: '确定删除患者？',
    content: content.filter(Boolean).join('\n') + (await admissionsText(rows)),
    confirmText: '删除',
  }
  if (rows.length && !(await screen.ask(question))) return false

  if (leaving.length) {
    const { managementPlanId: planId, teamId } = plan
    const patientIdList = leaving.map(({ key }) => key)
    const path = '/management-plan/patient/delete-patient-list'
    if (!(await write(path, { planId, teamId, patientIdList })).success) return false
  }
  for (const { id } of some) {
    if (!(await write('/management-plan/patient/delete-plan', { id })).success) return false
  }
  return true
}
