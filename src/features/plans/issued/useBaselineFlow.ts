import { ref, shallowRef } from 'vue'
import { formatDate, midnightOf } from '@/common/dates'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { trackTap } from '@/common/trackTap'
import { isAsShown } from '@/composables/asShown'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'
import type { ManagementPlanPatient } from '../api'
import { refusalFor, type Standing } from './actions'

const COVERED = { showLoading: true }

/** Sets a plan's baseline date, from the patient's records or by hand. Every step names the plan it began with. */
export function useBaselineFlow(standing: () => Standing, onChanged: () => unknown) {
  const screen = useScreen()
  const picking = ref(false)
  const target = shallowRef<ManagementPlanPatient>()

  /** A colleague may have set the baseline since, and all the plan's dates count from that. */
  async function isUntouched(plan: ManagementPlanPatient) {
    const reply = await request('/management-plan/patient/get', { id: plan.id }, COVERED)
    const baselineOf = ({ beginTime, isStop }: ManagementPlanPatient) => [formatDate(beginTime), !!isStop]
    if (reply.success && isAsShown(plan, reply.data, baselineOf)) return true
    void onChanged()
    return false
  }

  /** False when the date is left to the doctor. */
  async function offerSystemDate(plan: ManagementPlanPatient) {
    const { id, patientId, managementPlan } = plan
    const body = { id, patientId, basicTimeType: managementPlan?.basicTimeType }
    const known = await request('/management-plan/patient/get-systime', body, COVERED).catch(
      ignoreNetworkError,
    )
    const question = {
      title: '同步时间',
      content: '是否同步更新患者在系统保存的执行基线时间？',
      confirmText: '同步',
    }
    if (!known?.success || !known.data || !(await screen.ask(question))) return false
    if (!(await isUntouched(plan))) return true
    if ((await request('/management-plan/patient/syn-systime', body, COVERED)).success) void onChanged()
    return true
  }

  const openTime = useSubmit(async (plan: ManagementPlanPatient) => {
    trackTap('doc_plan_begin_time', { patientId: plan.patientId, name: plan.managementPlan?.planName })
    if (standing().source === 'case') return
    const refusal = refusalFor(standing())
    if (refusal || plan.showTitle === '已终止') return msg(refusal)
    if (!plan.isSynSystime && !plan.beginTime && (await offerSystemDate(plan))) return
    target.value = plan
    picking.value = true
  })

  const setDay = useSubmit(async (day: string) => {
    if (!target.value || !(await isUntouched(target.value))) return
    const body = { id: target.value.id, beginTime: midnightOf(day) }
    if (!(await request('/management-plan/patient/update-begin-time', body, COVERED)).success) return
    screen.tellDone('更新成功')
    void onChanged()
  })

  return { picking, target, openTime, setDay }
}
