import type { RoomReply } from '../api'

/** The patient of a care group's room may have left it. While a temporary chat runs, nothing else counts. */
const mayBeGone = ({ data }: RoomReply) =>
  (data.team?.teamType ?? data.teamType) === 'PatientManager' && !data.temporaryExpireTime

/** The patient of a care group's room is now looked after by another team. */
export const hasMoved = (reply: RoomReply) =>
  mayBeGone(reply) &&
  !!(reply.data.team?.adminUserId && reply.currentBindTeam && !reply.bind) &&
  !reply.data.patient?.isDeath &&
  !!reply.bindTeamId &&
  reply.bindTeamId !== reply.data.teamId

/** Only a temporary chat reaches the patient of a care group's room. */
export const isUnbound = (reply: RoomReply) => mayBeGone(reply) && !reply.currentBindTeam
