import { computed, ref, shallowRef, watch } from 'vue'
import { request } from '@/common/httpClient'
import { readMetaData } from '@/common/metaData'
import { checkLogin, getTeamId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useHandOver } from '@/composables/useHandOver'
import { useLooseLoader } from '@/composables/useLooseLoader'
import { useSubmit } from '@/composables/useSubmit'
import { topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { getTeam } from '@/store/team'
import { linkTo } from '@/urls/links'
import type { TeamTextKind } from './api'
import { blankForm, modelOf, priceFault, reloaded } from './form'
import { productOf, scheduleFault, scheduleOf } from './slots'

/** The current team, and the copy of it that is being edited. */
export function useTeamSettings() {
  const page = usePage()
  const id = getTeamId()
  const form = shallowRef(blankForm())
  const schedule = shallowRef(scheduleOf())
  const backcar = ref(false)

  const config = useLooseLoader(() => readMetaData('MdtConfig', { via: 'get' }))
  const durations = computed(() => config.data?.receptionTime ?? [])

  async function fetchTeam() {
    const reply = checkLogin() ? await getTeam({ id }) : undefined
    return reply?.success ? reply.data : undefined
  }

  const team = useLooseLoader(async () => {
    const loaded = await fetchTeam()
    if (!loaded) return undefined
    form.value = reloaded(form.value, loaded, backcar.value)
    schedule.value = scheduleOf(loaded.serviceProduct)
    storage.set('receptionTimeGroupList', loaded.serviceProduct?.receptionTimeGroupList ?? [])
    return loaded
  })

  /** Brings the team and the viewer's rights up to date, and leaves the edits alone. */
  const refresh = useSubmit(async () => (team.data = (await fetchTeam()) ?? team.data))

  // Only a page above can have changed the team; a return to the app must not reset the edits.
  watch(
    () => topPage() === page,
    (onTop) => onTop && Promise.all([team.reload(), config.reload()]),
  )

  const openEditor = useHandOver('backcardata', ({ kind, text }) => {
    form.value = { ...form.value, [kind]: text }
    backcar.value = true
  })
  const editText = (type: TeamTextKind) =>
    openEditor(linkTo('pages/team/editContent', { id, type, content: form.value[type] }))

  const save = useSubmit(async () => {
    const isClinic = form.value.teamType === 'Consultation'
    const fault = isClinic ? scheduleFault(schedule.value, durations.value) : priceFault(form.value)
    if (fault) return msg(fault)
    const serviceProduct = isClinic
      ? productOf(schedule.value, durations.value, team.data?.serviceProduct)
      : undefined
    const reply = await request(
      '/team/update',
      { model: { ...modelOf(form.value), serviceProduct } },
      { showLoading: true },
    )
    if (!reply.success) return
    msg('更新成功')
    await team.reload()
  })

  return { team, form, schedule, durations, refresh, editText, save }
}
