import { table, type World } from '../world'
import { inquiriesIn } from './inquiries'
import { PATIENT, teamPatientsIn, type StoredTeamPatient } from './patients'
import { membersIn, TEAM } from './teams'

/** The chat of one team with one patient; without a patient, of its doctors among themselves. */
export interface Room {
  id: string
  teamId: string
  patientId?: string
  /** The member who handles the room at present. */
  teamUserId?: string
  /** When the temporary chat with a patient who has left the team ends. */
  temporaryUntil?: number
  /** How many messages from others each user has not read, by user id. They are always the room's last ones. */
  unread: Record<string, number | undefined>
}

export const roomId = (teamId: string, patientId?: string) =>
  patientId ? `room-${patientId}-in-${teamId}` : `room-${teamId}`

/** The room that a patient gets on being admitted. */
export const newRoom = ({ teamId, patientId, supervisorUserIds }: StoredTeamPatient): Room => ({
  id: roomId(teamId, patientId),
  teamId,
  patientId,
  teamUserId: supervisorUserIds[0],
  unread: {},
})

const UNREAD: Record<string, number> = {
  [PATIENT.lung]: 2,
  [PATIENT.bowel]: 1,
  [PATIENT.breast]: 1,
  // Messages from a patient of the second doctor. The first doctor sees them only among "all patients".
  'patient-4': 3,
}

/** 林半夏's room in the team that she came from, which her chat links to. */
export const FORMER_ROOM = roomId(TEAM.outside, PATIENT.lung)

/** Rooms for patients who are or were in a care group or had an inquiry, and one for doctors among themselves. */
export const roomsIn = table((world): Room[] => {
  const rooms = teamPatientsIn(world)
    .filter(({ teamId, status }) => teamId !== TEAM.dataManage && status !== 'Init' && status !== 'Rejected')
    .map(newRoom)
  for (const room of rooms) {
    const unread = UNREAD[room.patientId ?? '']
    for (const { teamId, userId } of membersIn(world)) {
      if (unread && userId && teamId === room.teamId) room.unread[userId] = unread
    }
  }
  const inquirers = new Set(inquiriesIn(world).map(({ patientId }) => patientId))
  const inquiryRooms = [...inquirers].map((patientId) => ({
    id: roomId(TEAM.personal, patientId),
    teamId: TEAM.personal,
    patientId,
    unread: {},
  }))
  const formerRoom = { id: FORMER_ROOM, teamId: TEAM.outside, patientId: PATIENT.lung, unread: {} }
  return [
    ...rooms,
    ...inquiryRooms,
    formerRoom,
    { id: roomId(TEAM.caseStudy), teamId: TEAM.caseStudy, unread: {} },
  ]
})

/** The room of a team with a patient, or of its doctors. It is opened when first needed. */
export function roomOf(world: World, teamId: string, patientId?: string): Room {
  const known = roomsIn(world).find((room) => room.teamId === teamId && room.patientId === patientId)
  if (known) return known
  const room = { id: roomId(teamId, patientId), teamId, patientId, unread: {} }
  roomsIn(world).push(room)
  return room
}
