import { useScreen } from '@/composables/useScreen'
import type { ModalOptions } from '@/runtime/dialog'
import { usePage } from '@/runtime/page'
import type { ManagementPlanPatient } from '../api'

/**
 * The two questions of a patient's plan tab: whether to switch to a research project's plan, and whether to set the
 * baseline. Only a doctor who came from a patient list is asked.
 */
export function usePlanPrompts(source?: string) {
  const screen = useScreen()
  const page = usePage()
  let hasAsked = false
  let isAsking = false

  async function ask(question: ModalOptions) {
    if (source !== 'patientList' || !page.visible || isAsking) return false
    hasAsked = isAsking = true
    return screen.ask(question).finally(() => (isAsking = false))
  }

  return {
    /**
     * Asks whether to switch to the plan of a research project. The switch only shows that plan, and never ends the
     * former one.
     */
    askSwitch: (projectLabel = '', former?: ManagementPlanPatient) =>
      ask({
        title: '温馨提示',
        content:
          `该患者已加入${projectLabel}，当前已有管理计划，是否切换？` +
          (former?.status === 'InProgress' ? '\n原计划仍会继续；如不需要，请在原计划中终止。' : ''),
        cancelText: '暂不切换',
        confirmText: '立即切换',
      }),

    /** Asks whether to set the baseline. The doctor is asked only once, and not if `askSwitch` has asked already. */
    async askBaseline({ beginTime, isPause, isStop, managementPlan }: ManagementPlanPatient) {
      if (hasAsked || beginTime || isPause || isStop) return false
      const content = `该患者的管理计划 ${managementPlan?.planName ?? ''} 未设置基线时间，是否立即设置？`
      return ask({ content, confirmText: '立即设置' })
    },

    askAgain: () => (hasAsked = false),
  }
}
