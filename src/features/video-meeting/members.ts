import type { MemberRow } from './api'

/** What the engine has reported about one id in the channel. */
export interface Presence {
  audio?: boolean
  video?: boolean
  /** How loud the member speaks, from 0 to 255. */
  volume?: number
  stream?: MediaStream
}

export interface MeetingMember extends MemberRow {
  /** Whether the member is in the meeting now. */
  showM: boolean
  showV: boolean
  showA: boolean
  /** The height of the bar that shows how loud the member speaks, up to `MEMBER_BAR_HEIGHT`. */
  vn: number
  /** This entry is the member's shared screen, not the member. */
  showUser: boolean
  isSelf: boolean
  stream?: MediaStream
}

export const MEMBER_BAR_HEIGHT = 20
export const FOOTER_BAR_HEIGHT = 36

/** A shared screen joins as a member of its own, with the sharer's id times this. */
const SHARE_FACTOR = 1000

/** The height of a level bar. A quiet speaker gets a fixed stub, so that speaking shows at all. */
export function getVoiceVolume(volume: number, height: number) {
  const percent = Math.floor((volume * 100) / 255)
  if (percent === 0) return 0
  if (percent <= 20) return Math.floor(height * (height === FOOTER_BAR_HEIGHT ? 0.35 : 0.25))
  return percent > 80 ? height : Math.floor((volume * height) / 255)
}

function orderingKey({ userType, positionName }: MemberRow) {
  const keys: Record<string, number> = {
    Initiator: positionName ? 1 : 2,
    Attendee: positionName ? 3 : 4,
    Assistant: 5,
  }
  return keys[userType ?? ''] ?? 6
}

export function memberOf(row: MemberRow, presence: Presence | undefined, isSelf = false): MeetingMember {
  const { audio = false, video = false, volume = 0, stream } = presence ?? {}
  const vn = audio ? getVoiceVolume(volume, MEMBER_BAR_HEIGHT) : 0
  return { ...row, showM: !!presence, showV: video, showA: audio, vn, showUser: false, isSelf, stream }
}

/** The running screen shares, then everybody invited, by role and id. */
export function listMembers(
  rows: readonly MemberRow[],
  present: ReadonlyMap<number, Presence>,
  ownUid?: number,
): MeetingMember[] {
  const ordered = [...rows].sort((a, b) => orderingKey(a) - orderingKey(b) || a.uid - b.uid)
  const shares = ordered.flatMap((row) => {
    const uid = row.uid * SHARE_FACTOR
    const share = present.get(uid)
    if (!share || share.video === false || rows.some((other) => other.uid === uid)) return []
    return { ...memberOf({ ...row, uid }, { ...share, video: true }), showUser: true }
  })
  return [...shares, ...ordered.map((row) => memberOf(row, present.get(row.uid), row.uid === ownUid))]
}
