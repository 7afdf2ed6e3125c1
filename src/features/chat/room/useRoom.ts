import { computed, onUnmounted, reactive, ref, shallowRef } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import {
  checkTeamUserPermissonByCode,
  keepTeamRole,
  teamUserRole,
  type Membership,
  type Permission,
} from '@/common/permissions'
import { getTeamId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { useLooseLoader, useLooseReply } from '@/composables/useLooseLoader'
import { topPage } from '@/runtime/navigation'
import { onPageReturn, usePage } from '@/runtime/page'
import { setCurrentTeam } from '@/store/team'
import type { Query } from '@/urls/useQuery'

export type Room = ReturnType<typeof useRoom>

/** The room on screen: its record, its people, and what the user may do in it. */
export function useRoom(query: Query<'pages/inquiry/index'>) {
  const { team_id: teamId = '', patient_id: patientId } = query
  const isChatRecord = query.type === 'chatRecord'
  const page = usePage()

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

  // In the current team the kept role counts until the server has named it anew.
  const membership = shallowRef<Membership | undefined>(
    getTeamId() === teamId ? teamUserRole.value : undefined,
  )
  async function enterTeam() {
    if (!teamId) return
    // The former team's role must not count here, not even until the reply has come.
    if (!isChatRecord && getTeamId() !== teamId) setCurrentTeam({ id: teamId })
    const reply = await request('/team/user/current-get', { teamId }).catch(ignoreNetworkError)
    if (!reply?.success) return
    membership.value = reply.data
    if (getTeamId() === teamId) keepTeamRole(reply.data)
  }
  void enterTeam()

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
    // A chat of another team may have been open on top, or the role may never have come.
    if (!membership.value || (!isChatRecord && getTeamId() !== teamId)) void enterTeam()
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
    /** Whether the user holds a permission in the room's team. */
    can: (code: Permission) => checkTeamUserPermissonByCode(code, membership.value ?? {}),
  })
}
