import { computed, shallowRef, watch } from 'vue'
import { request } from '@/common/httpClient'
import { merge } from '@/common/merge'
import { readMetaData } from '@/common/metaData'
import { noteRole } from '@/common/permissions'
import { storage } from '@/common/storage'
import type { Team } from '@/common/team'
import { useFinish } from '@/composables/useFinish'
import { useLeaveGuard } from '@/composables/useLeaveGuard'
import { useLoader } from '@/composables/useLoader'
import { useOverlay } from '@/composables/useOverlay'
import { useScreen } from '@/composables/useScreen'
import { useSent } from '@/composables/useSent'
import { useSubmit } from '@/composables/useSubmit'
import { useTeam } from '@/composables/useTeam'
import { useUnsaved } from '@/composables/useUnsaved'
import { showFault } from '@/runtime/fault'
import { onPageReturn, usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { TeamTextKind } from './api'
import { blankForm, formOf, modelOf, priceFault } from './form'
import { productOf, scheduleFault, scheduleOf } from './slots'

const SAVING = { showLoading: true, repeatable: true }
const FIELD_NAMES = {
  teamName: '团队名称',
  specialty: '团队简介',
  intro: '擅长领域',
  receiptInquiry: '线上问诊',
  receiptInquiryAmountYuan: '问诊价格',
  duration: '接诊时间',
  slots: '接诊时间',
}

const editable = (team: Team) => ({ form: formOf(team), schedule: scheduleOf(team.serviceProduct) })
type Editable = ReturnType<typeof editable>
const fieldsOf = ({ form, schedule }: Editable) => ({ ...form, ...schedule })

/** The page's team, and the copy of it that is being edited. */
export function useTeamSettings() {
  const screen = useScreen()
  const finish = useFinish()
  const overlay = useOverlay(FIELD_NAMES)
  const page = usePage()
  const { id } = useTeam()
  const form = shallowRef(blankForm())
  const schedule = shallowRef(scheduleOf())
  /** The same two as the server holds them. */
  const stored = shallowRef({ form: form.value, schedule: schedule.value })
  const isEdited = () =>
    JSON.stringify(stored.value) !== JSON.stringify({ form: form.value, schedule: schedule.value })
  const unsaved = () => ({ before: stored.value, form: form.value, schedule: schedule.value })
  const left = useUnsaved(`team-settings-${id}`, () => (isEdited() ? unsaved() : undefined), {
    like: unsaved(),
  })
  if (left) {
    stored.value = left.before
    form.value = left.form
    schedule.value = left.schedule
  }

  const config = useLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  const durations = computed(() => (config.data ? (config.data.receptionTime ?? []) : undefined))

  async function load() {
    const reply = await request('/team/get', { id })
    if (reply.success) noteRole(id, reply.data?.teamUser)
    return reply.success ? reply.data : undefined
  }
  const team = useLoader(load)
  watch(
    () => team.data,
    (loaded) => {
      if (!loaded) return
      const now = editable(loaded)
      form.value = merge(stored.value.form, form.value, now.form).value
      schedule.value = merge(stored.value.schedule, schedule.value, now.schedule).value
      stored.value = now
      storage.set('receptionTimeGroupList', loaded.serviceProduct?.receptionTimeGroupList ?? [])
    },
  )
  onPageReturn(() => Promise.all([team.reload(), config.reload()]))

  const editText = (type: TeamTextKind) => screen.open(linkTo('pages/team/editContent', { id, type }))

  /** Resolves with true once the server has it. */
  const save = useSubmit(async () => {
    const sent = { form: form.value, schedule: schedule.value }
    if (!sent.form.teamName.trim()) return showFault({ text: '请先输入团队名称', field: 'teamName' })
    if (!pageTextsFit(page)) return false
    const isClinic = sent.form.teamType === 'Consultation'
    const choices = durations.value ?? []
    if (isClinic && !durations.value) return config.reload()
    const timeFault = isClinic && scheduleFault(sent.schedule, choices)
    if (timeFault) return msg(timeFault)
    const text = priceFault(sent.form)
    if (text) return showFault({ text, field: 'price' })

    const edits = () => ({ before: fieldsOf(stored.value), edited: fieldsOf(sent) })
    const newest = await overlay(edits, async () => {
      const loaded = await load()
      return loaded && fieldsOf(editable(loaded))
    })
    if (!newest) return false
    const { duration, slots, isTouched, ...fields } = newest
    const serviceProduct = isClinic
      ? productOf({ duration, slots, isTouched }, choices, (team.data || undefined)?.serviceProduct)
      : undefined
    const model = { ...modelOf(fields), serviceProduct }
    if (!(await request('/team/update', { model }, SAVING)).success) return false
    stored.value = sent
    await finish('更新成功', { delay: 0, leave: team.reload })
    return true
  })
  const isSent = useSent(save, () => [form.value, schedule.value])
  useLeaveGuard(isEdited, { save, isSent })

  return { team, form, schedule, config, durations, editText, save }
}
