import { computed, ref, shallowRef } from 'vue'
import { formatDate, midnightOf } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { trackTap } from '@/common/trackTap'
import { isUnchanged } from '@/composables/unchanged'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { isStillActive } from '@/features/patients/active'
import { msg } from '@/runtime/toast'
import type { ManagementPlanPatient } from '../api'
import { followersOfCopies } from '../issue'
import { refusalFor, type PlansContext } from './actions'
import { baselineEffectText, baselineEffect, baselineNotice, passedTasks, PAUSED_NOTICE } from './baseline'
import { readIssuedPlan, recordedBaseline, requestNodes } from './nodes'

/** Sends a new baseline. */
type Update = () => Promise<{ success: boolean }>

const COVERED = { showLoading: true }
const QUIET = { showError: false }
const GONE = -404

/**
 * Sets a plan's baseline date, from the patient's records or by hand. Each step works on the plan that was tapped, even
 * if another plan shows by then.
 */
export function useBaselineFlow(context: () => PlansContext, onChanged: () => unknown) {
  const screen = useScreen()
  const team = useTeam()
  const picking = ref(false)
  const target = shallowRef<ManagementPlanPatient>()

  /**
   * Whether the plan still has the baseline and the state that the doctor saw. A colleague may have changed them: all
   * dates of the plan count from the baseline, and a paused plan sends nothing.
   */
  const isUntouched = (plan: ManagementPlanPatient) =>
    isUnchanged(
      plan,
      readIssuedPlan(plan, COVERED),
      ({ beginTime, isStop, isPause }) => [formatDate(beginTime), !!isStop, !!isPause],
      '该管理计划已有变化',
    )

  /**
   * The toast after a baseline was set from the records, if its date was not known before. Reads the date and the
   * number of expired tasks from the server.
   */
  async function outcomeOf({ id }: ManagementPlanPatient) {
    const [reply, nodes] = await Promise.all([
      request('/management-plan/patient/get', { id }, QUIET).catch(ignoreNetworkError),
      requestNodes(id, QUIET).catch(ignoreNetworkError),
    ])
    const day = reply?.success ? formatDate(reply.data?.beginTime) : ''
    const past = passedTasks((nodes && rowsOf(nodes)) ?? []).length
    return `更新成功${day && `，基线时间为${day}`}${past ? `，${past}个任务的日期已过` : ''}`
  }

  /**
   * Saves a new baseline, after the doctor has confirmed what is lost by it. A date from the records always needs
   * consent; `day` is empty if the server did not tell that date.
   */
  async function change(
    plan: ManagementPlanPatient,
    day: string,
    { fromRecords, update }: { fromRecords?: boolean; update: Update },
  ) {
    const nodes = rowsOf(await requestNodes(plan.id, COVERED))
    if (!nodes) return undefined
    const effect = day ? baselineEffect(nodes, day) : undefined
    const consequence = effect && baselineEffectText(effect)
    const question = fromRecords
      ? {
          title: '同步时间',
          content: day
            ? `系统保存的执行基线时间为${day}，是否同步？${consequence ? `同步后，${consequence}。` : ''}`
            : '是否同步更新患者在系统保存的执行基线时间？',
          confirmText: '同步',
        }
      : { content: `基线时间设为${day}后，${consequence}，确定设置？` }
    if ((fromRecords || consequence) && !(await screen.ask(question))) return 'declined'
    const mayGo = (await isStillActive(plan.patientId, team.id)) && (await isUntouched(plan))
    if (!mayGo || !(await update()).success) return undefined
    const notice = consequence ? '更新成功' : effect && baselineNotice(day, effect)
    screen.tellDone(plan.isPause ? PAUSED_NOTICE : (notice ?? (await outcomeOf(plan))))
    void onChanged()
  }

  /**
   * Whether a finished plan may get a new baseline, which starts it again. Refused if the team has deleted its plan, or
   * if the patient has another unfinished copy of it. Neither can be known if the server doesn't name the team's plan.
   */
  async function mayReopen({ id, patientId, managementPlan }: ManagementPlanPatient) {
    const managementPlanId = managementPlan?.id
    if (!managementPlanId) return true
    const ofTeam = await request('/management-plan/get', { id: managementPlanId }, { showError: 'network' })
    if (!ofTeam.success && ofTeam.code !== GONE) return screen.tellFailed(ofTeam.message)
    if (!ofTeam.success || !ofTeam.data) return screen.tellFailed('团队已删除该管理计划，不能再更改基线时间')
    const followers = await followersOfCopies({ managementPlanId, teamId: team.id, patientIds: [patientId] })
    if (followers?.some((other) => other.id !== id))
      return screen.tellFailed('该患者正在执行同一管理计划，不能再更改已结束的计划')
    return !!followers
  }

  /**
   * Offers the date from the patient's records as baseline. False if there is none or the doctor declines: then a date
   * is picked by hand.
   */
  async function offerSystemDate(plan: ManagementPlanPatient) {
    const day = await recordedBaseline(plan)
    if (day === undefined) return false
    const { id, patientId, managementPlan } = plan
    const body = { id, patientId, basicTimeType: managementPlan?.basicTimeType }
    const update = () => write('/management-plan/patient/syn-systime', body, COVERED)
    return (await change(plan, day, { fromRecords: true, update })) !== 'declined'
  }

  const openTime = useSubmit(async (plan: ManagementPlanPatient) => {
    trackTap('doc_plan_begin_time', { patientId: plan.patientId, name: plan.managementPlan?.planName })
    if (context().source === 'case') return
    const refusal = refusalFor(context())
    if (refusal || plan.showTitle === '已终止') return msg(refusal)
    if (plan.status === 'Finished' && !(await mayReopen(plan))) return
    if (!plan.isSynSystime && !plan.beginTime && (await offerSystemDate(plan))) return
    target.value = plan
    picking.value = true
  })

  const setDay = useSubmit(async (day: string) => {
    const plan = target.value
    if (!plan) return
    const body = { id: plan.id, beginTime: midnightOf(day) }
    const update = () => write('/management-plan/patient/update-begin-time', body, COVERED)
    await change(plan, day, { update })
  })

  /** Whether the doctor is choosing a baseline, or it is being saved. */
  const isSetting = computed(() => picking.value || openTime.busy || setDay.busy)

  return { picking, target, openTime, setDay, isSetting }
}
