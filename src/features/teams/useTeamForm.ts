import { computed, reactive } from 'vue'
import { bus } from '@/common/events'
import { noteRole } from '@/common/permissions'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import type { Team, TeamType } from '@/common/team'
import { trackSuccess } from '@/common/trackSuccess'
import { recordOf, useForm } from '@/composables/useForm'
import { useReply } from '@/composables/useLoader'
import { msg } from '@/runtime/toast'
import { addTeam } from './addTeam'

/** The code with which `/team/checkIsRecord` says that the doctor may not receive inquiries. */
export const NOT_FILED = -2

export const takesInquiries = (teamType?: TeamType) =>
  teamType !== 'PatientManager' && teamType !== 'CaseStudy'

interface Options {
  /** The team to edit. Without an id, a new team is created. */
  id?: string
  teamType?: TeamType
  source?: string
  /** Whether a save sends the team list back to its tab of created teams. */
  announce?: boolean
  /** A last check before the team is sent, such as a question to the doctor. The team is sent only if it agrees. */
  mayCreate?: () => unknown
  /** Called after a new team was saved; it has to leave the page. Without this function, the page closes. */
  onCreated?: (team?: Team) => unknown
}

/** The form that creates a team or changes its first fields: kind, name, expertise and online inquiries. */
export function useTeamForm({ id, teamType, source, announce, mayCreate, onCreated }: Options) {
  const form = reactive({ teamType, teamName: '', specialty: '', receiptInquiry: false })
  /** The new team, once it is saved. */
  let created: Team | undefined

  const loader = id ? useReply('/team/get', () => ({ id })) : undefined

  const fault = computed(() => {
    if (!form.teamType) return '请选择团队类型'
    return form.teamName.trim() ? undefined : '请输入团队名称'
  })

  async function prepare() {
    if (mayCreate && !(await mayCreate())) return false
    return fault.value ? msg(fault.value) : true
  }

  async function send() {
    const receiptInquiry = form.receiptInquiry && takesInquiries(form.teamType)
    const model = { ...form, id, receiptInquiry }
    const reply = await (id ? write('/team/update', { model }, { showLoading: true }) : addTeam(model))
    if (!reply.success) return false
    if (announce) bus('checkTeamPageTab').emit({ checked: true })
    if (id) return true

    created = reply.data
    if (created) noteRole(created.id, created.teamUser)
    if (model.teamType === 'PatientManager' && source === 'orvena')
      trackSuccess('doctor_success_establish_group', reply, {
        doctor_click_time: storage.get('doctor_click_time'),
      })
    return true
  }

  const { save } = useForm(form, send, {
    ...(id ? { done: '更新成功', delay: 1200 } : { done: '创建成功', delay: 0 }),
    leave: onCreated && !id ? () => onCreated(created) : undefined,
    prepare,
    record:
      loader &&
      recordOf(loader, ({ teamType, teamName = '', specialty = '', receiptInquiry = false }) => ({
        ...{ teamType, teamName, specialty, receiptInquiry },
      })),
    names: { teamName: '团队名称', specialty: '团队擅长' },
    edits: ({ teamName, specialty }) => [teamName, specialty],
    draftKey: `team-${id ?? 'new'}`,
  })

  return { form, loader, fault, save }
}
