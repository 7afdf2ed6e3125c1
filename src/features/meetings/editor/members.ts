import type { DiscussMeetingUser } from '../api'

export const MAX_SPONSORS = 3

export const MEMBER_ROLES = {
  sponsor: { name: '发起人', key: 'sponsorList' },
  attendee: { name: '参会人', key: 'attendeeList' },
} as const

export type PickedRole = keyof typeof MEMBER_ROLES
export type Members = Record<PickedRole, DiscussMeetingUser[]>

export const hasUser = (users: readonly DiscussMeetingUser[], userId?: string) =>
  users.some((user) => user.userId === userId)

export const withoutUser = (users: readonly DiscussMeetingUser[], userId?: string) =>
  users.filter((user) => user.userId !== userId)

/** The ids of each role's members. A doctor who has just been picked is not stored with quite the same fields. */
export const idsOf = ({ sponsor, attendee }: Members) =>
  [sponsor, attendee].map((users) => users.map(({ userId }) => userId).sort())

/** Puts the meeting's creator among its members: as the first sponsor, and not as an attendee. */
export const withCreator = ({ sponsor, attendee }: Members, creator: DiscussMeetingUser): Members => ({
  sponsor: [creator, ...withoutUser(sponsor, creator.userId)],
  attendee: withoutUser(attendee, creator.userId),
})

/** A doctor whom the search has found, to be added to a meeting. */
export interface Candidate extends DiscussMeetingUser {
  /**
   * Whether the doctor was already an attendee of the running meeting when the search found them, and so can't be
   * removed.
   */
  disabled?: boolean
}

/** Why a doctor's tick cannot be changed in the picker of a role, if so. */
export function lockReason(role: PickedRole, members: Members, row: Candidate, ownId?: string) {
  const isSponsor = hasUser(members.sponsor, row.userId)
  if (role === 'attendee') {
    if (isSponsor) return '发起人不可被添加为参会人'
    return row.disabled ? '会议已开始，无法移除参会人' : undefined
  }
  const isOwn = row.userId === ownId
  if (isSponsor && !isOwn) return undefined
  if (members.sponsor.length >= MAX_SPONSORS) return '发起人最多可选3位'
  if (isOwn) return '会议创建者即为发起人，暂不支持修改'
  if (hasUser(members.attendee, row.userId)) return '参会人不可被添加为发起人'
}
