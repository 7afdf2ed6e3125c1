import { until } from '@vueuse/core'
import { computed, reactive, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { useForm, type FormOptions } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { showFault } from '@/runtime/fault'
import { msg } from '@/runtime/toast'
import type { RecordModel } from '../api'
import { dayFault, formFault, progressionPrompt, startingForm, type EvaluationStart } from './form'
import { evaluateImageOf, evaluationModel } from './writer'

export const PC_NOTICE = '完整评价请登录Tavio-PC端创建或修改'

interface EditorOptions extends FormOptions<object> {
  load: () => Promise<EvaluationStart | undefined>
  withPictures: boolean
}

/** One evaluation from loading to saving, for the page and the sheet alike. */
export function useEvaluationEditor({ load, withPictures, ...saved }: EditorOptions) {
  const team = useTeam()
  const screen = useScreen()
  const start = useLoader(load)
  const form = ref(startingForm({ patientId: '', stage: {}, root: {} }))

  const prompt = computed(() => start.data && progressionPrompt(start.data, form.value))
  const prompting = ref(false)
  const accepted = ref(false)

  async function mayMoveEnd() {
    if (!prompt.value || accepted.value) return true
    prompting.value = true
    await until(prompting).toBe(false)
    return accepted.value
  }

  async function mayTakeDay(model: RecordModel) {
    const reply = await request('/patient/medical-record/addCheck', { model })
    if (!reply.success) return false
    if (reply.data === false) msg('已存在这一天的疗效评价，请勿重复添加')
    if (reply.data !== true) return reply.data === undefined
    const content = '已存在这一天的录入数据，是否覆盖现有疗效评价？'
    return screen.ask({ content, cancelText: '我再想想', confirmText: '确定覆盖' })
  }

  const modelOf = (loaded: EvaluationStart) => {
    const model = evaluationModel(loaded, form.value, team.id)
    return withPictures ? { ...model, evaluateImage: evaluateImageOf(form.value) } : model
  }

  async function prepare() {
    if (!start.data) return false
    const { edited } = start.data
    const dayProblem = edited ? undefined : dayFault(form.value.day, start.data)
    const fault = formFault(form.value) ?? (dayProblem && { field: 'day', text: dayProblem })
    if (fault) return showFault(fault)
    if (!(await mayMoveEnd())) return false
    return form.value.day === edited?.diagnosisTime || mayTakeDay(modelOf(start.data))
  }

  async function send() {
    if (!start.data) return false
    const path = start.data.edited ? '/patient/medical-record/update' : '/patient/medical-record/add'
    return (await request(path, { model: modelOf(start.data) }, { showLoading: true })).success
  }

  const { save, load: fill, isEdited } = useForm(form, send, { prepare, ...saved })
  watch(
    () => start.data,
    (loaded) => loaded && fill(startingForm(loaded)),
  )

  const isIncomplete = computed(() => !!formFault(form.value))
  return reactive({ start, form, isEdited, isIncomplete, prompt, prompting, accepted, save })
}
