import { computed, onUnmounted, reactive, ref } from 'vue'
import { request } from '@/common/httpClient'
import { getTeamId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useLooseLoader, useLooseReply } from '@/composables/useLooseLoader'
import { useTeam } from '@/composables/useTeam'
import { topPage } from '@/runtime/navigation'
import { onPageReturn, usePage } from '@/runtime/page'
import { loadRole, setCurrentTeam } from '@/store/team'
import type { Query } from '@/urls/useQuery'

export type Room = ReturnType<typeof useRoom>

/** The room on screen: its record, its people, and what the user may do in it. */
export function useRoom(query: Query<'pages/inquiry/index'>) {
  const { team_id: teamId = '', patient_id: patientId } = query
  const isChatRecord = query.type === 'chatRecord'
  const page = usePage()
  const team = useTeam(() => teamId)

  const lookup = useLooseLoader(async () => {
    const reply = teamId ? await request('/im/chat-room/get-by-team', { teamId, patientId }) : undefined
    if (!reply?.success || !reply.data) return undefined
    if (page.visible) {
      storage.set('imChatRoomId', reply.data.id)
      storage.set('currentTeamId', reply.currentTeamPatientId)
    }
    return { ...reply, data: reply.data }
  })
  const record = computed(() => lookup.data?.data)
  const teamType = computed(() => record.value?.team?.teamType ?? record.value?.teamType)
  const patientChat = computed(() => !!patientId && teamType.value !== 'CaseStudy')

  /** The filters follow the doctor into the room's team. */
  function enterTeam() {
    if (teamId && !isChatRecord && getTeamId() !== teamId) setCurrentTeam({ id: teamId })
    if (teamId) void loadRole(teamId)
  }
  enterTeam()

  const members = useLooseLoader(async () => {
    const body = { page: 1, size: 100, query: { teamId }, sort: { name: 'ASC' } } as const
    const reply = teamId ? await request('/team/user/list', body, { showError: false }) : undefined
    if (!reply?.success) return undefined
    return reply.list.flatMap(({ userId, physicianModel, roleDesc }) => {
      const name = physicianModel?.name ?? ''
      return userId ? { value: userId, label: roleDesc ? `${name}(${roleDesc})` : name, name } : []
    })
  })

  const patient = useLooseReply('/patient/get', () => patientId && { id: patientId })
  const supervisors = useLooseReply(
    '/im/supervisorSetting/get',
    () => record.value && patientChat.value && { imChatroomId: record.value.id },
  )
  const declinedTemporary = ref(false)

  onPageReturn(() => {
    void lookup.reload()
    void members.reload()
    enterTeam()
  })
  onUnmounted(() => topPage()?.route === page.route || storage.set('imChatRoomId', ''))

  return reactive({
    teamId,
    patientId,
    /** Opened only to be read: the input bar has no controls. */
    isChatRecord,
    lookup,
    record,
    teamType,
    /** False in a doctors-only room. */
    patientChat,
    /** The patient is bound to this team. */
    bind: computed(() => !!lookup.data?.bind),
    source: computed(
      () => query.source || (teamType.value && teamType.value !== 'PatientManager' ? 'order' : ''),
    ),
    patient,
    declinedTemporary,
    /** Nothing can be written: the patient has died, or the doctor declined a temporary chat. */
    isDied: computed(() => !!patient.data?.isDeath || declinedTemporary.value),
    teamUsers: computed(() => members.data ?? []),
    supervisors,
    /** Whether the user holds a permission in the room's team; undefined until that is known. */
    can: team.may,
  })
}
