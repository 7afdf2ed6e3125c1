import type { RoomReply, SupervisorSetting } from '../api'

export function supervisorNames({
  isAllMemberSupervisor,
  supervisorUserList: doctors = [],
}: SupervisorSetting) {
  if (isAllMemberSupervisor) return '全员'
  if (isAllMemberSupervisor === undefined || !doctors.length) return '暂无'
  return doctors.flatMap(({ isSupervisor, name = '' }) => (isSupervisor ? name : [])).join('、')
}

/** Whether the patient of a care group's room is now looked after by another team. */
export const hasMoved = ({ data: room, bindTeamId, currentBindTeam }: RoomReply) =>
  room.team?.teamType === 'PatientManager' &&
  !!(room.team.adminUserId && currentBindTeam && room.temporaryExpire && !room.patient?.isDeath) &&
  !!bindTeamId &&
  bindTeamId !== room.teamId

/** 5400 seconds give "1小时30分钟". */
export function durationText(seconds = 0) {
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor((seconds % 3600) / 60)]
  return `${hours ? `${hours}小时` : ''}${minutes ? `${minutes}分钟` : ''}`
}
