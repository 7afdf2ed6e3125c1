import { NetworkError, request } from '@/common/httpClient'
import type { Screen } from '@/composables/useScreen'
import type { PageTeam } from '@/composables/useTeam'
import { msg } from '@/runtime/toast'

interface Asker {
  screen: Screen
  team: PageTeam
}

/** Deletes a team's or a patient's plan, unless it is being carried out. True once it is gone. */
export async function deleteIdlePlan(
  owner: '/management-plan' | '/management-plan/patient',
  id: string,
  { screen, team }: Asker,
) {
  const reply = await request(`${owner}/isInProgress`, { id })
  if (!reply.success) return false
  // Only a bare false or 0 says that it is idle.
  const { bare = true } = reply
  if (bare) {
    await screen.ask({ content: '该管理计划正在执行中,暂时无法删除', showCancel: false })
    return false
  }
  const confirmed = await screen.ask({ content: '确定删除该管理计划？' })
  if (!confirmed || !(await team.require('UpdateManagementPlan'))) return false
  try {
    return (await request(`${owner}/delete`, { id }, { showLoading: true })).success
  } catch (error) {
    if (error instanceof NetworkError) msg('删除异常！')
    throw error
  }
}

/** Deletes a patient's plan from its editor, which only those see who may. It may be under way. */
export const deleteFromEditor = async (id: string, screen: Screen) =>
  (await screen.ask({ content: '确定删除患者的此管理计划？' })) &&
  (await request('/management-plan/patient/delete-plan', { id }, { showLoading: true })).success
