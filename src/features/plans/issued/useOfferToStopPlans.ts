import { watch } from 'vue'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { loadNewest, type Loader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { inactiveReason } from '@/features/patients/active'
import { getTeam } from '@/store/team'
import type { ManagementPlanPatient } from '../api'
import { canStop, type PlansContext } from './actions'

type Plans = ManagementPlanPatient[]

const namesIn = (plans: Plans) =>
  [...new Set(plans.map(({ managementPlan }) => managementPlan?.planName))].join('、')

/**
 * When a patient has died or left the team, asks the doctor to end the plans that still run, since they would go on
 * sending reminders. The question comes again when the page of a dead patient opens. When a death is corrected, names the
 * plans that were ended: they do not resume by themselves.
 */
export function useOfferToStopPlans(
  context: () => PlansContext,
  plans: Loader<Plans>,
  open: (plan: ManagementPlanPatient) => unknown,
) {
  const screen = useScreen()
  const team = useTeam()
  const reasonNow = () => inactiveReason(context().patient ?? {})

  async function offerStop(isOpening = false) {
    const reason = reasonNow()
    const list = reason && (await loadNewest(plans))
    const running = list && list.filter((plan) => canStop(context(), plan))
    const first = running && running[0]
    if (!first) return
    const name = context().patient?.name ?? '患者'
    const content = `${name}${reason}，但以下管理计划尚未终止，可能继续发送提醒：${namesIn(running)}`
    const reply = await getTeam({ id: team.id }, { showError: false }).catch(ignoreNetworkError)
    if (team.may('UpdateManagementPlan') !== false) {
      const question = { content, cancelText: '暂不处理', confirmText: '去终止' }
      // The question closes if a colleague corrects the death meanwhile.
      if (await screen.ask(question, () => !!reasonNow())) await open(first)
    } else if (!isOpening) {
      const lead = (reply?.success && reply.data?.adminUserName) || ''
      const notice = `${content}。您没有终止权限，请联系领衔医生${lead}`
      await screen.ask({ content: notice, showCancel: false, confirmText: '知道了' })
    }
  }

  async function nameEnded() {
    const list = await loadNewest(plans)
    const ended = list && list.filter(({ status }) => status === 'Stopped')
    if (!ended || !ended.length) return
    const content = `以下管理计划已终止，不会自动恢复。如因误记死亡而终止，请重新发放：${namesIn(ended)}`
    await screen.ask({ content, showCancel: false, confirmText: '知道了' })
  }

  watch(reasonNow, () => offerStop())
  watch(
    () => context().patient?.isDeath,
    (isDead, wasDead) => wasDead && !isDead && nameEnded(),
  )
  if (context().patient?.isDeath) void offerStop(true)
  return { offerStop }
}
