import { reactive, ref, shallowRef } from 'vue'
import { request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { write } from '@/common/server/write'
import { trackSuccess } from '@/common/trackSuccess'
import { useMergeIntoExisting } from '@/composables/useMergeIntoExisting'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { stopPlayback } from '@/platform/player'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { OrvenaReplyTemplate as Template, TemplateState } from './api'

const ENABLING = {
  title: '启用确认',
  content: '启用模板前请确认是否在当前使用中的团队，启用此模板',
  confirmText: '确认启用',
}
const DISABLING = { title: '禁用确认', content: '此模板禁用后将无法在已选团队人机协同回复，确定禁用？' }

async function readTemplate(id: string) {
  const reply = await request('/orvenaReplyTemplate/get', { id })
  return reply.success ? reply.data : undefined
}

/** The actions for a template in the list and on its own page. `onUpdate` reloads either. */
export function useTemplateActions(form: 'list' | 'detail', onUpdate: () => unknown) {
  const screen = useScreen()
  const unite = useMergeIntoExisting<Template>({ names: { title: '问题描述' } })
  const asking = ref(false)
  const asked = shallowRef<{ template: Template; enabling: boolean }>()

  async function switchTo(isValid: TemplateState, { id }: Template, event: string, fields?: object) {
    const reply = await write('/orvenaReplyTemplate/update-valid', { model: { id, isValid } })
    if (!reply.success) return false
    trackSuccess(event, reply, { ...fields, doctor_orvena_id: id })
    onUpdate()
    return true
  }

  async function setQuestion(template: Template, title: string) {
    const model = await unite({ ...template, title }, () => readTemplate(template.id), template)
    if (!model) return false
    const reply = await write('/orvenaReplyTemplate/update', { model })
    if (!reply.success) return false
    trackSuccess('doctor_success_set_answer', reply, { doctor_orvena_id: template.id })
    onUpdate()
    return true
  }

  const chooseTeams = (id: string) =>
    screen.open(linkTo('pages/user/orvena/team', { id, type: form === 'list' ? 'list' : 'open' }))

  async function confirmEnable(template: Template) {
    if (!(await screen.ask(ENABLING))) return
    if (await switchTo('Enable', template, 'doctor_success_start_orvena')) screen.tellDone('启用成功')
  }

  async function confirmDisable(template: Template) {
    if (!(await screen.ask(DISABLING))) return
    const who = form === 'detail' ? { doctor_id: getUserId() } : {}
    await switchTo('Disable', template, 'doctor_success_forbidden_orvena', who)
  }

  function askQuestion(template: Template, enabling = false) {
    stopPlayback()
    asked.value = { template, enabling }
    asking.value = true
  }

  return reactive({
    /** Whether the question dialog is open. */
    asking,
    askQuestion,
    edit: ({ id }: Template) => screen.open(linkTo('pages/user/orvena/template/index', { form, id })),

    /** Disables an enabled template; any other starts on its way to being enabled. */
    toggle: useSubmit(async (template: Template) => {
      stopPlayback()
      if (template.isValid === 'Enable') await confirmDisable(template)
      else if (template.isValid !== 'Pending') await confirmEnable(template)
      else if (template.title) await chooseTeams(template.id)
      else askQuestion(template, true)
    }),

    saveQuestion: useSubmit(async (text: string) => {
      const title = text.trim()
      if (!title || !asked.value) return msg('请设置问题描述')
      const question = asked.value
      const { template, enabling } = question
      if (!(await setQuestion(template, title))) return
      // Stops if the dialog was cancelled meanwhile, or is about another template now.
      if (!asking.value || asked.value !== question) return
      asking.value = false
      if (enabling) await chooseTeams(template.id)
    }),
  })
}
