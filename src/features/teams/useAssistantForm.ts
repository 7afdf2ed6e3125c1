import { computed, reactive, watch } from 'vue'
import { bus } from '@/common/events'
import { request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { trackTap } from '@/common/trackTap'
import { useForm, type Agree } from '@/composables/useForm'
import { useLoader } from '@/composables/useLoader'
import { usePickerPage } from '@/composables/usePickerPage'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { onPageReturn } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import type { Query } from '@/urls/useQuery'
import type { Assistant, TeamMember } from './api'
import { assistantFault, assistantRecord, CHANGE_TYPES, type AssistantChoice } from './assistant'
import { flatMember, loadDoctors } from './members'
import { doctorsOf, draftTeamOf } from './wizard/draft'

/** Where the page loads the assistant and the candidates from, and where it saves the choice. */
interface AssistantBackend {
  record(): Promise<Assistant | undefined>
  doctors(): Promise<TeamMember[] | undefined>
  /** Resolves with whether the assistant is saved. */
  save(record: Assistant, loaded: Assistant): Promise<boolean>
  /** The toast after a save. */
  done?: string
}

function myself() {
  const { userInfo } = useStore()
  const user = { headPic: userInfo?.headPic }
  return flatMember({ id: '', userId: getUserId(), physicianModel: userInfo?.physician, user })
}

const referralBackend: AssistantBackend = {
  record: async () => ({
    assistantDoctorType: storage.get('assistantDoctorType'),
    assistantTitleType: storage.get('assistantTitleType'),
    userId: getUserId(),
  }),
  doctors: async () => [myself()],
  async save({ assistantDoctorType, assistantTitleType }) {
    storage.set('assistantDoctorType', assistantDoctorType)
    storage.set('assistantTitleType', assistantTitleType)
    return true
  },
}

const wizardBackend = (teamId: string): AssistantBackend => ({
  record: async () =>
    draftTeamOf(teamId) && { assistantTitleType: 'Assistant', ...draftTeamOf(teamId)?.assistantDoctor },
  doctors: async () => doctorsOf(draftTeamOf(teamId)),
  async save(assistant) {
    bus('teamUserUpdate').emit({ teamId, assistant })
    return true
  },
})

const serverBackend = (teamId: string, id: string | undefined, blank: Assistant): AssistantBackend => ({
  async record() {
    if (!id) return teamId ? blank : undefined
    const reply = await request('/team/user/get', { id })
    const data = reply.success ? reply.data : undefined
    return data && { ...data, assistantTitleType: data.extData?.assistantTitleType ?? 'Assistant' }
  },

  async doctors() {
    // The signed-in doctor's row is taken from the doctor's own record, which is newer than the team's copy until a
    // change of certification is approved.
    const { userId, name, positionName, careSiteName, departmentName } = myself()
    const isStale = useStore().userInfo?.physician?.tempStatus !== 'Approval'
    return (teamId ? await loadDoctors(teamId) : [])?.map((row) =>
      isStale && row.userId === userId ? { ...row, name, positionName, careSiteName, departmentName } : row,
    )
  },

  async save(model, { assistantDoctorType: before = 'Platform' }) {
    const { assistantDoctorType: after = 'Platform' } = model
    const reply = await write(id ? '/team/user/update' : '/team/user/add', { model }, { showLoading: true })
    if (!reply.success) return false
    trackTap('doc_set_manager_assistant', {
      teamId,
      type: id ? CHANGE_TYPES[before][after] : 1,
      tab: after,
      channel: model.assistantTitleType,
    })
    return true
  },
  done: id ? '更新成功' : '添加成功',
})

const NO_RIGHTS = {
  content: '医助还未设置任何权限,确定保存吗',
  confirmText: '暂不设置',
  cancelText: '去设置',
}

/**
 * The state of the page that chooses a team's assistant. The choice goes into a wizard's draft, into a team that a
 * transfer is about to create, or straight to the server.
 */
export function useAssistantForm(query: Query<'pages/team/assistant'>) {
  const { id, teamType, source, from } = query
  const teamId = useTeam().id
  const isReferral = from === 'teamReferral'
  const blank: Assistant = { assistantDoctorType: teamType === 'Consultation' ? 'Team' : 'Platform' }
  const draftBackend = source === 'createTeam' && wizardBackend(teamId)
  const backend = isReferral ? referralBackend : draftBackend || serverBackend(teamId, id, blank)

  const record = useLoader(backend.record)
  const doctors = useLoader(backend.doctors)
  onPageReturn(doctors.reload)

  const choice = reactive<Omit<AssistantChoice, 'doctor'> & { userId?: string | null }>({ permissions: [] })
  const needsPermissions = computed(() => choice.kind !== 'Team' && !isReferral)

  watch(
    () => record.data,
    (loaded) => {
      if (!loaded) return
      const { assistantDoctorType: kind, assistantTitleType: title } = loaded
      const permissions = (kind === 'Platform' && loaded.permissions) || []
      load({ kind, title, permissions, userId: loaded.userId ?? loaded.assistantDoctorUserId })
    },
  )

  const openPicker = usePickerPage('teamPermission', (codes) => (choice.permissions = codes))

  function openPermissions() {
    const teamUserId = (record.data && choice.kind === record.data.assistantDoctorType && id) || ''
    const address = linkTo('pages/team/team-user-permission', { teamUserId, source: 'assistant' })
    return openPicker(address, choice.permissions)
  }

  const screen = useScreen()
  const chosen = (): AssistantChoice => ({
    ...choice,
    doctor: doctors.data ? doctors.data.find((row) => row.userId === choice.userId) : undefined,
  })

  function prepare(_choice: unknown, agree: Agree) {
    const fault = assistantFault(chosen())
    if (fault) return msg(fault)
    if (!needsPermissions.value || choice.permissions.length) return true
    return agree(NO_RIGHTS, async () => {
      const isAgreed = await screen.askEither(NO_RIGHTS)
      if (isAgreed === false) void openPermissions()
      return !!isAgreed
    })
  }

  async function send() {
    const loaded = record.data || {}
    const changed = assistantRecord(loaded, chosen(), {
      userId: query.teamAdminUserId,
      name: query.teamAdminUserName,
    })
    return backend.save(id ? changed : { ...changed, teamId, role: ['AssistantDoctor'] }, loaded)
  }
  const { save, load } = useForm(choice, send, { prepare, done: backend.done ?? '', delay: 0 })

  return { record, doctors, choice, needsPermissions, openPermissions, save }
}
