import { computed, reactive, watch } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { keepTeamRole } from '@/common/permissions'
import { storage } from '@/common/storage'
import type { Team, TeamType } from '@/common/team'
import { trackSuccess } from '@/common/trackSuccess'
import { useFinish } from '@/composables/useFinish'
import { useLooseReply } from '@/composables/useLooseLoader'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'

/** The code with which `/team/checkIsRecord` says that the doctor may not receive inquiries. */
export const NOT_FILED = -2

export const takesInquiries = (teamType?: TeamType) =>
  teamType !== 'PatientManager' && teamType !== 'CaseStudy'

interface Options {
  /** The team to edit; without it one is created. */
  id?: string
  source?: string
  /** Tells the team list to go back to the created teams. */
  announce?: boolean
  onCreated: (team?: Team) => unknown
}

/** The few fields with which a team begins, and their saving. */
export function useTeamForm({ id, source, announce, onCreated }: Options) {
  const form = reactive({
    teamType: undefined as TeamType | undefined,
    teamName: '',
    specialty: '',
    receiptInquiry: false,
  })
  const finish = useFinish()

  const loader = id ? useLooseReply('/team/get', () => ({ id })) : undefined
  watch(
    () => loader?.data,
    (team) => {
      const { teamType, teamName = '', specialty = '', receiptInquiry = false } = team ?? {}
      Object.assign(form, { teamType, teamName, specialty, receiptInquiry })
    },
  )

  const fault = computed(() => {
    if (!form.teamType) return '请选择团队类型'
    return form.teamName ? undefined : '请输入团队名称'
  })

  const send = useSubmit(async () => {
    const receiptInquiry = form.receiptInquiry && takesInquiries(form.teamType)
    const model = { ...form, id: id || undefined, receiptInquiry }
    const reply = await request(id ? '/team/update' : '/team/add', { model }, { showLoading: true })
    if (!reply.success) return
    if (announce) globalEvents.emit('checkTeamPageTab', { checked: true })
    if (id) return finish('更新成功', { delay: 1200 })

    keepTeamRole(reply.data?.teamUser)
    msg('创建成功')
    if (model.teamType === 'PatientManager' && source === 'orvena')
      trackSuccess('doctor_success_establish_group', reply, {
        doctor_click_time: storage.get('doctor_click_time'),
      })
    await onCreated(reply.data)
  })

  return { form, loader, fault, send }
}
