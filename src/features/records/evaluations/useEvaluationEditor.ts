import { computed, reactive, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { useLoader } from '@/composables/useLoader'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { showModal } from '@/runtime/dialog'
import { msg } from '@/runtime/toast'
import type { RecordModel } from '../api'
import { formFault, progressionPrompt, startingForm, type EvaluationForm, type EvaluationStart } from './form'
import { evaluateImageOf, evaluationModel } from './writer'

export const PC_NOTICE = '完整评价请登录Tavio-PC端创建或修改'

interface EditorOptions {
  load: () => Promise<EvaluationStart | undefined>
  withPictures: boolean
  /** The save stays locked until this has ended. */
  onSaved: () => unknown
}

/** A check that the server refuses does not hold the save up. */
async function mayTakeDay(model: RecordModel) {
  const reply = await request('/patient/medical-record/addCheck', { model })
  if (!reply.success) return true
  const mayOverwrite = reply.data
  if (mayOverwrite === true) {
    const content = '已存在这一天的录入数据，是否覆盖现有疗效评价？'
    return showModal({ content, cancelText: '我再想想', confirmText: '确定覆盖' })
  }
  if (mayOverwrite === false) msg('已存在这一天的疗效评价，请勿重复添加')
  return mayOverwrite !== false
}

/** One evaluation from loading to saving, for the page and the sheet alike. */
export function useEvaluationEditor({ load, withPictures, onSaved }: EditorOptions) {
  const team = useTeam()
  const start = useLoader(load)
  const form = ref<EvaluationForm>()
  watch(
    () => start.data,
    (loaded) => (form.value = loaded ? startingForm(loaded) : undefined),
  )

  const prompt = computed(() => start.data && form.value && progressionPrompt(start.data, form.value))
  const prompting = ref(false)
  let isProgressionAccepted = false

  const save = useSubmit(async () => {
    if (!start.data || !form.value) return
    const fault = formFault(form.value)
    if (fault) return msg(fault)
    if (prompt.value && !isProgressionAccepted) return void (prompting.value = true)

    const { edited } = start.data
    const model = evaluationModel(start.data, form.value, team.id)
    if (withPictures) model.evaluateImage = evaluateImageOf(form.value)
    if (form.value.day !== edited?.diagnosisTime && !(await mayTakeDay(model))) return
    const path = edited ? '/patient/medical-record/update' : '/patient/medical-record/add'
    const { success } = await request(path, { model }, { showLoading: true })
    if (success) await onSaved()
  })

  function goOn() {
    isProgressionAccepted = true
    return save()
  }

  const isIncomplete = computed(() => !form.value || !!formFault(form.value))
  return reactive({ start, form, isIncomplete, prompt, prompting, save, goOn })
}
