import { computed, ref, shallowRef, watch } from 'vue'
import { hospitalTime } from '@/common/dates'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import type { ManagementPlanPatient, PatientInTeam } from '../api'
import { plansOfPatient } from '../issue'
import { planShownFirst } from './actions'
import { requestNodes } from './nodes'

/** Ids of deleted plans that the doctor knows about, after deleting them or being told. No dialog says so again. */
export const knownDeleted = new Set<string>()

/** The plans issued to one patient in one team, the one that is shown, and its nodes. */
export function usePatientPlans(subject: () => PatientInTeam, firstId = '') {
  const screen = useScreen()
  const planPatientId = ref(firstId)

  const plans = useLoader(async () => (subject().patientId ? plansOfPatient(subject()) : undefined), {
    immediate: false,
  })
  const listed = (id?: string) => (plans.data ? plans.data.find((plan) => plan.id === id) : undefined)

  /** The shown plan, requested by itself. It is newer than the plan in the list, or not in the list yet. */
  const fetched = shallowRef<ManagementPlanPatient>()
  const shown = computed(() =>
    fetched.value?.id === planPatientId.value ? fetched.value : listed(planPatientId.value),
  )

  const timeline = useLoader(
    async () => {
      if (!planPatientId.value) return undefined
      const reply = await requestNodes(planPatientId.value)
      if (!reply.success) return undefined
      const { list: nodes = [], timestamp } = reply
      return { nodes, today: hospitalTime(timestamp && timestamp * 1000).valueOf() }
    },
    { immediate: false },
  )
  watch(planPatientId, () => (timeline.data = false), { flush: 'sync' })

  /**
   * Loads the list of plans. Gives 'kept' if the shown plan is still in it, 'chosen' if another one is shown instead,
   * and undefined after a failure.
   */
  async function load() {
    const list = await plans.reload()
    if (!list) return undefined
    fetched.value = undefined
    const chosen = planPatientId.value
    if (listed(chosen)) return 'kept'
    if (chosen && !knownDeleted.has(chosen))
      void screen.ask({ content: '该管理计划已被删除', showCancel: false })
    knownDeleted.add(chosen)
    planPatientId.value = planShownFirst(list)?.id ?? ''
    return 'chosen'
  }

  async function loadShown() {
    const id = planPatientId.value
    const reply = await request('/management-plan/patient/get', { id }).catch(ignoreNetworkError)
    if (reply?.success && reply.data?.id === planPatientId.value) fetched.value = reply.data
  }

  /** Shows a plan, and loads it again with its nodes. */
  async function show(id: string) {
    planPatientId.value = id
    await Promise.all([loadShown(), timeline.reload()])
  }

  /** The plan of a research project that the patient has joined, if another one is shown. */
  async function findProjectPlan() {
    const currentPlanId = planPatientId.value
    if (!currentPlanId) return undefined
    const body = { ...subject(), currentPlanId }
    const reply = await request('/management-plan/patient/remind', body).catch(ignoreNetworkError)
    const project = reply?.success ? reply.data : undefined
    return project?.id && project.id !== currentPlanId && currentPlanId === planPatientId.value
      ? project
      : undefined
  }

  return { plans, shown, timeline, load, show, loadShown, findProjectPlan }
}
