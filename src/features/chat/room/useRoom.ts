import { computed, reactive, ref, watch } from 'vue'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader, useReply } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import { ALL_STATUSES } from '@/features/patients/status'
import { loadRole } from '@/store/team'
import type { Query } from '@/urls/useQuery'
import { loadColleagues } from './colleagues'
import { loadSupervisorSetting } from './supervisors'

/** Options for requests that are repeated until they succeed: a failure shows no toast. */
export const QUIET = { showError: false }
/** Options of `useAutoRefresh` for data that the socket also changes: the data is then loaded more often. */
export const LIVE = { live: true }

export type Room = ReturnType<typeof useRoom>

/** The room on screen: its record, its people, and what the user may do in it. */
export function useRoom(query: Query<'pages/inquiry/index'>) {
  const { team_id: teamId = '', patient_id: patientId } = query
  const isChatRecord = query.type === 'chatRecord'
  const team = useTeam(() => teamId)

  const lookup = useLoader(async () => {
    const reply = teamId ? await request('/im/chat-room/get-by-team', { teamId, patientId }) : undefined
    if (!reply?.success || !reply.data) return undefined
    return { ...reply, data: reply.data }
  })
  /** The chat's room. Until it has loaded, the page shows only its title. */
  const record = computed(() => (lookup.data ? lookup.data.data : undefined))
  const teamType = computed(() => record.value?.team?.teamType ?? record.value?.teamType)
  const patientChat = computed(() => !!patientId && teamType.value !== 'CaseStudy')

  const refreshRole = () => teamId && void loadRole(teamId)
  refreshRole()

  const colleagues = useLoader(async () => (teamId ? loadColleagues(teamId) : undefined))

  const patient = useReply('/patient/get', () => patientId && { id: patientId }, QUIET)
  /** In which of the doctor's teams the patient is or was: each has a chat of its own. */
  const memberships = useLoader(async () => {
    const query = { teamId: '', allTeam: true, patientId, statusList: ALL_STATUSES }
    return patientId
      ? rowsOf(await request('/team/patient/list', { page: 1, size: 50, query }, QUIET))
      : undefined
  })
  const supervisors = useLoader(
    async () =>
      record.value && patientChat.value ? loadSupervisorSetting(record.value.id, teamId, QUIET) : undefined,
    { immediate: false },
  )
  watch(() => record.value?.id, supervisors.reload)
  const declinedTemporary = ref(false)

  useAutoRefresh(() => {
    for (const part of [lookup, colleagues, patient, memberships, supervisors]) void part.reload()
    refreshRole()
  })
  /** Requests that have failed are repeated as long as the chat is open. */
  useAutoRefresh(async () => {
    team.may('CustomReply')
    for (const part of [colleagues, patient, supervisors]) if (part.failed) void part.reload()
  }, LIVE)
  return reactive({
    teamId,
    patientId,
    /** Whether the chat was opened only to be read. The input bar then has no controls. */
    isChatRecord,
    lookup,
    record,
    teamType,
    /** Whether the room is about a patient; false in a room that has only doctors. */
    patientChat,
    /** Whether the patient is bound to this team, which then looks after them. */
    bind: computed(() => !!lookup.data && !!lookup.data.bind),
    source: computed(
      () => query.source || (teamType.value && teamType.value !== 'PatientManager' ? 'order' : ''),
    ),
    patient,
    /** Whether the patient has a chat with another of the doctor's teams. */
    hasOthers: computed(() => !!memberships.data && memberships.data.some((row) => row.teamId !== teamId)),
    declinedTemporary,
    /** Whether nothing can be written, since the patient has died or the doctor declined a temporary chat. */
    isDied: computed(() => (patient.data && !!patient.data.isDeath) || declinedTemporary.value),
    /** The other members of the team. */
    colleagues,
    supervisors,
    /** Whether the user holds a permission in the room's team; undefined until that is known. */
    can: team.may,
  })
}
