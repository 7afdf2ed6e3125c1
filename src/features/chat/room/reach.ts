import type { RoomReply } from '../api'

/**
 * Why messages no longer reach the patient of a care group's room: another team looks after the patient by now, or
 * none. While a temporary chat runs, messages do reach the patient.
 */
export function barrierIn({ data, bind, currentBindTeam, bindTeamId }: RoomReply) {
  const isCareGroup = (data.team?.teamType ?? data.teamType) === 'PatientManager'
  if (!isCareGroup || data.temporaryExpireTime) return undefined
  if (!currentBindTeam) return 'unbound'
  const isElsewhere = !bind && !!bindTeamId && bindTeamId !== data.teamId
  return isElsewhere && data.team?.adminUserId && !data.patient?.isDeath ? 'moved' : undefined
}
