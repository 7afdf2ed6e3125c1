import { computed, reactive, toRefs, watch } from 'vue'
import { readMetaData } from '@/common/server/metaData'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import type { Team } from '@/common/team'
import { recordOf, useForm } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { showFault, type Fault } from '@/runtime/fault'
import { onPageReturn } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { getTeam } from '@/store/team'
import { linkTo } from '@/urls/links'
import type { TeamTextKind } from './api'
import { blankForm, settingsFormOf, teamModelOf, priceFault } from './form'
import { serviceProductOf, scheduleFault, scheduleOf, type Slot } from './slots'

const SAVING = { showLoading: true }
const FIELD_NAMES = {
  teamName: '团队名称',
  specialty: '团队简介',
  intro: '擅长领域',
  receiptInquiry: '线上问诊',
  receiptInquiryAmountYuan: '问诊价格',
  duration: '接诊时间',
  slots: '接诊时间',
}

const draftOf = (team: Team) => ({ form: settingsFormOf(team), schedule: scheduleOf(team.serviceProduct) })
type Draft = ReturnType<typeof draftOf>

/** The state of the team settings: the loaded team, and the copy of it that the doctor edits. */
export function useTeamSettings() {
  const screen = useScreen()
  const { id } = useTeam()
  const draft = reactive<Draft>({ form: blankForm(), schedule: scheduleOf() })

  const config = useLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  const durations = computed(() => {
    const list = config.data && config.data.receptionTime
    return list && list.length ? list : undefined
  })

  const team = useLoader(async () => {
    const reply = await getTeam({ id })
    return reply?.success ? reply.data : undefined
  })
  watch(
    () => team.data,
    (loaded) =>
      loaded && storage.set('receptionTimeGroupList', loaded.serviceProduct?.receptionTimeGroupList ?? []),
  )
  onPageReturn(config.reload)

  const editText = (type: TeamTextKind) => screen.open(linkTo('pages/team/editContent', { id, type }))

  const isClinic = () => draft.form.teamType === 'Consultation'

  function faultOf({ form, schedule }: Draft): Fault | undefined {
    if (!form.teamName.trim()) return { text: '请先输入团队名称', field: 'teamName' }
    const timeFault = isClinic() && durations.value && scheduleFault(schedule, durations.value)
    if (timeFault) return { text: timeFault, field: 'schedule' }
    const text = priceFault(form)
    return text ? { text, field: 'price' } : undefined
  }

  /**
   * Loads the possible lengths of a reception if they are missing, since only they tell when a reception ends. Then
   * checks the form again.
   */
  async function haveDurationsCome(edited: Draft) {
    if (!isClinic() || durations.value) return true
    await config.reload()
    if (!durations.value) {
      msg('暂时无法读取接诊时长，请稍后再试')
      return false
    }
    const fault = faultOf(edited)
    if (fault) showFault(fault)
    return !fault
  }

  async function send({ form, schedule }: Draft) {
    const serviceProduct = isClinic()
      ? serviceProductOf(schedule, durations.value ?? [], (team.data || undefined)?.serviceProduct)
      : undefined
    const { success } = await write(
      '/team/update',
      { model: { ...teamModelOf(form), serviceProduct } },
      SAVING,
    )
    if (success) void team.reload()
    return success
  }

  const { save } = useForm(draft, send, {
    done: '更新成功',
    staysOpen: true,
    draftKey: `team-settings-${id}`,
    record: recordOf(team, draftOf),
    names: FIELD_NAMES,
    texts: { slots: (slots: Slot[]) => slots.map(({ time }) => time).join('\n') },
    mergeByPart: ['form', 'schedule'],
    keyOf: ({ time }: Slot) => time,
    edits: ({ form, schedule: { duration, slots } }) => ({ form, duration, slots }),
    faultOf,
    prepare: haveDurationsCome,
  })

  return { team, ...toRefs(draft), config, durations, editText, save }
}
