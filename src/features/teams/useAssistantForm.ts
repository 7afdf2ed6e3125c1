import { computed, reactive, ref, watch } from 'vue'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { getTeamId, getUserId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { trackTap } from '@/common/trackTap'
import { useHandOver } from '@/composables/useHandOver'
import { useLooseLoader } from '@/composables/useLooseLoader'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { onPageReturn } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import type { Query } from '@/urls/useQuery'
import type { Assistant, TeamMember } from './api'
import { assistantFault, assistantRecord, CHANGE_TYPES, type AssistantChoice } from './assistant'
import { flatMember, loadDoctors } from './members'
import { doctorsOf, draftOf } from './wizard/draft'

/** Where the assistant and the candidates come from, and where the choice goes. */
interface Road {
  record(): Promise<Assistant | undefined>
  doctors(): Promise<TeamMember[] | undefined>
  /** Resolves with whether the page is done. */
  save(record: Assistant, loaded: Assistant): Promise<boolean>
}

function myself() {
  const { userInfo } = useStore()
  const user = { headPic: userInfo?.headPic }
  return flatMember({ id: '', userId: getUserId(), physicianModel: userInfo?.physician, user })
}

const referralRoad: Road = {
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

const wizardRoad = (teamId: string): Road => ({
  record: async () =>
    draftOf(teamId) && { assistantTitleType: 'Assistant', ...draftOf(teamId)?.assistantDoctor },
  doctors: async () => doctorsOf(draftOf(teamId)),
  async save(record) {
    globalEvents.emit('teamUserUpdate', record)
    return true
  },
})

const serverRoad = (teamId: string, id: string | undefined, blank: Assistant): Road => ({
  async record() {
    if (!id) return teamId ? blank : undefined
    const reply = await request('/team/user/get', { id })
    const data = reply.success ? reply.data : undefined
    return data && { ...data, assistantTitleType: data.extData?.assistantTitleType ?? 'Assistant' }
  },

  async doctors() {
    // Until a change of certification is approved, the doctor's own record is newer than the team's copy.
    const { userId, name, positionName, careSiteName, departmentName } = myself()
    const isStale = useStore().userInfo?.physician?.tempStatus !== 'Approval'
    return (teamId ? await loadDoctors(teamId) : [])?.map((row) =>
      isStale && row.userId === userId ? { ...row, name, positionName, careSiteName, departmentName } : row,
    )
  },

  async save(model, { assistantDoctorType: before = 'Platform' }) {
    const { assistantDoctorType: after = 'Platform' } = model
    const reply = await request(id ? '/team/user/update' : '/team/user/add', { model }, { showLoading: true })
    if (!reply.success) return false
    msg(id ? '更新成功' : '添加成功')
    trackTap('doc_set_manager_assistant', {
      teamId,
      type: id ? CHANGE_TYPES[before][after] : 1,
      tab: after,
      channel: model.assistantTitleType,
    })
    return true
  },
})

/** The assistant page's state: for a wizard's draft, for a team that a transfer is about to create, or saved at once. */
export function useAssistantForm(query: Query<'pages/team/assistant'>) {
  const screen = useScreen()
  const { id, teamType, source, from } = query
  const teamId = query.teamId || getTeamId()
  const isReferral = from === 'teamReferral'
  const blank: Assistant = { assistantDoctorType: teamType === 'Consultation' ? 'Team' : 'Platform' }
  const draftRoad = source === 'createTeam' && wizardRoad(teamId)
  const road = isReferral ? referralRoad : draftRoad || serverRoad(teamId, id, blank)

  const record = useLooseLoader(road.record)
  const doctors = useLooseLoader(road.doctors)
  onPageReturn(doctors.reload)

  const choice = reactive<Omit<AssistantChoice, 'doctor'>>({ permissions: [] })
  const userId = ref<string | null>()
  const doctor = computed(() => doctors.data?.find((row) => row.userId === userId.value))
  const needsPermissions = computed(() => choice.kind !== 'Team' && !isReferral)

  watch(
    () => record.data,
    (loaded = {}) => {
      choice.kind = loaded.assistantDoctorType
      choice.title = loaded.assistantTitleType
      choice.permissions = (choice.kind === 'Platform' && loaded.permissions) || []
      userId.value = loaded.userId ?? loaded.assistantDoctorUserId
    },
  )

  const openPicker = useHandOver('teamPermission', (codes) => (choice.permissions = codes))

  function openPermissions() {
    const teamUserId = (choice.kind === record.data?.assistantDoctorType && id) || ''
    const address = linkTo('pages/team/team-user-permission', { teamUserId, source: 'assistant' })
    return openPicker(address, choice.permissions)
  }

  const savesWithoutPermissions = () =>
    screen.ask({ content: '医助还未设置任何权限,确定保存吗', cancelText: '去设置', confirmText: '暂不设置' })

  const save = useSubmit(async () => {
    const loaded = record.data ?? {}
    const chosen = { ...choice, doctor: doctor.value }
    const fault = assistantFault(chosen)
    if (fault) return msg(fault)
    if (needsPermissions.value && !choice.permissions.length && !(await savesWithoutPermissions()))
      return openPermissions()

    const changed = assistantRecord(loaded, chosen, {
      userId: query.teamAdminUserId,
      name: query.teamAdminUserName,
    })
    if (await road.save(id ? changed : { ...changed, teamId, role: ['AssistantDoctor'] }, loaded))
      await screen.leave()
  })

  return { record, doctors, choice, userId, needsPermissions, openPermissions, save }
}
