import { watch } from 'vue'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { loadNewest, type Loader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { inactiveReason } from '@/features/patients/active'
import { getTeam } from '@/store/team'
import type { ManagementPlanPatient } from '../api'
import { canStop, isLookUp, type PlansContext } from './actions'

type Plans = ManagementPlanPatient[]

const namesIn = (plans: Plans) =>
  [...new Set(plans.map(({ managementPlan }) => managementPlan?.planName))].join('、')

/**
 * When a patient has died or left the team, asks the doctor to end the plans that still run, since they would go on
 * sending reminders. When a death is corrected, names the plans that were ended: they do not resume by themselves.
 */
export function useOfferToStopPlans(
  context: () => PlansContext,
  plans: Loader<Plans>,
  open: (plan: ManagementPlanPatient) => unknown,
) {
  const screen = useScreen()
  const team = useTeam()
  const patient = () => context().patient
  const reasonNow = () => inactiveReason(patient() ?? {})

  const tell = (content: string) => screen.ask({ content, showCancel: false, confirmText: '知道了' })

  async function offerStop() {
    const reason = reasonNow()
    // From an order or a case file plans can't be ended, and those of other teams are not known.
    const list = reason && !isLookUp(context()) && (await loadNewest(plans))
    if (!list && patient()?.isDeath) {
      const content = `${patient()?.name ?? '患者'}已去世，其管理计划可能继续发送提醒，请在所在团队的患者页终止`
      return tell(content)
    }
    const running = list && list.filter((plan) => canStop(context(), plan))
    const first = running && running[0]
    if (!first) return
    const content = `${patient()?.name ?? '患者'}${reason}，但以下管理计划尚未终止，可能继续发送提醒：${namesIn(running)}`
    const reply = await getTeam({ id: team.id }, { showError: false }).catch(ignoreNetworkError)
    if (team.may('UpdateManagementPlan') === false) {
      const lead = reply?.success && reply.data?.adminUserName
      return tell(`${content}。您没有终止权限，请联系领衔医生${lead || ''}`)
    }
    const question = { content, cancelText: '暂不处理', confirmText: '去终止' }
    if (await screen.ask(question, () => !!reasonNow())) await open(first)
  }

  async function nameEnded() {
    const list = await loadNewest(plans)
    const ended = list && list.filter(({ status }) => status === 'Stopped')
    if (ended && ended.length)
      await tell(`以下管理计划已终止，不会自动恢复。如因误记死亡而终止，请重新发放：${namesIn(ended)}`)
  }

  watch(reasonNow, offerStop)
  // The question may not have been answered when the death was recorded.
  if (patient()?.isDeath && !isLookUp(context())) void offerStop()
  watch(
    () => patient()?.isDeath,
    (isDead, wasDead) => wasDead && !isDead && nameEnded(),
  )
  return { offerStop }
}
