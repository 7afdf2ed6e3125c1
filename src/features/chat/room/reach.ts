import type { RoomReply } from '../api'

const isCareGroups = ({ data }: RoomReply) => (data.team?.teamType ?? data.teamType) === 'PatientManager'

/** The patient of a care group's room is now looked after by another team. */
export const hasMoved = (reply: RoomReply) =>
  isCareGroups(reply) &&
  !!(reply.data.team?.adminUserId && reply.currentBindTeam && reply.data.temporaryExpire) &&
  !reply.data.patient?.isDeath &&
  !!reply.bindTeamId &&
  reply.bindTeamId !== reply.data.teamId

/** Only a temporary chat reaches the patient of a care group's room. */
export const isUnbound = (reply: RoomReply) => isCareGroups(reply) && !reply.currentBindTeam
