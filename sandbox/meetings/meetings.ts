import dayjs from 'dayjs'
import type {
  DiscussMeetingUser,
  MeetingDetail,
  MeetingModel,
  MeetingRow,
  MeetingState,
  MemberRole,
  StoredReminder,
} from '@/features/meetings/api'
import { parseJson } from '../engine/json'
import { pick } from '../rows'
import { timeText } from '../seed/dates'
import {
  MEETING,
  meetingCodeAt,
  meetingFor,
  meetingsIn,
  meetingUser,
  memberOf,
  memberView,
  timeSpanOf,
  type StoredMeeting,
  type StoredMember,
} from '../seed/meetings'
import { meetingPoster } from '../seed/pictures'
import { meetingInvitation, raiseMessage } from '../seed/systemMessages'
import { userOf, usersIn } from '../seed/users'
import { control, requireRow, matches, paged, refuse, serve, type Context } from '../serve'
import { newId, type World } from '../world'

/** Callbacks for the members that a meeting gains. Modules push their own. */
export const afterInvited: ((meeting: StoredMeeting, userIds: string[], world: World) => void)[] = []

const STATE_NAMES = {
  NotStarted: '未开始',
  InProgress: '进行中',
  Finished: '已结束',
  Canceled: '已取消',
} satisfies Record<MeetingState, string>

export const isNotOver = ({ meetingState }: StoredMeeting) =>
  meetingState === 'NotStarted' || meetingState === 'InProgress'

function membersWhere(world: World, meeting: StoredMeeting, test: (member: StoredMember) => boolean) {
  const members = meeting.members.filter((member) => member.status !== 'Remove' && test(member))
  return members.map((member) => memberView(world, member))
}

const inRole = (world: World, meeting: StoredMeeting, role: MemberRole) =>
  membersWhere(world, meeting, ({ userType }) => userType === role)

const rowView = (world: World, meeting: StoredMeeting, member?: StoredMember): MeetingRow => ({
  id: meeting.id,
  meetingTopic: meeting.meetingTopic,
  meetingTimeStr: timeSpanOf(meeting),
  meetingState: meeting.meetingState,
  meetingStateDesc: STATE_NAMES[meeting.meetingState],
  userType: member?.userType,
  initiatorsPic: inRole(world, meeting, 'Initiator').map(({ userId, headPic }) => ({ userId, headPic })),
  memberCount: inRole(world, meeting, 'Attendee').length,
})

function detail({ id }: { id?: string }, { world, user }: Context): { data: MeetingDetail } {
  const { meeting, member } = meetingFor(world, id, user.id)
  const initiatorList = inRole(world, meeting, 'Initiator')
  const assistantList = inRole(world, meeting, 'Assistant')
  const answered = (answer: string) => membersWhere(world, meeting, ({ status }) => status === answer)
  const lines = [timeSpanOf(meeting), `发起人：${initiatorList.map(({ userName }) => userName).join('、')}`]
  const link = `${world.origin}/#/pages/invitation/index?id=${meeting.id}`
  return {
    data: {
      ...rowView(world, meeting, member),
      ...pick(meeting, 'meetingSource', 'createBy', 'meetingPassword', 'remark'),
      initiatorList,
      status: member.status,
      assistantList: assistantList.length ? assistantList : undefined,
      agreeList: answered('Agree'),
      initList: answered('Init'),
      refuseList: answered('Refuse'),
      memberList: membersWhere(world, meeting, () => true),
      posterPic: meetingPoster(world, meeting.meetingTopic, lines, link),
    },
  }
}

const placesOf = (world: World, userId: string) =>
  meetingsIn(world).flatMap((meeting) => {
    const member = memberOf(meeting, userId)
    return member && member.status !== 'Remove' ? [{ meeting, member }] : []
  })

function created(id: string | undefined, { world, user }: Context) {
  const meeting = requireRow(meetingsIn(world), id)
  return meeting.createBy === user.id ? meeting : refuse(-403, '只有会议创建者可以操作')
}

function managed(id: string | undefined, context: Context) {
  const meeting = created(id, context)
  if (!isNotOver(meeting)) refuse(-400, `会议${STATE_NAMES[meeting.meetingState]}`)
  return meeting
}

function plannedFields(model: MeetingModel, createBy: string) {
  const [start, end] = [dayjs(model.startTime ?? null).valueOf(), dayjs(model.endTime ?? null).valueOf()]
  const meetingPassword = model.passwordEnable ? (model.meetingPassword ?? '') : ''
  const sponsors = model.initiatorUsers ?? []
  if (!(start <= end)) refuse(-400, '会议时间不正确')
  if (model.passwordEnable && !/^\d{4,6}$/.test(meetingPassword)) refuse(-400, '入会密码不正确')
  if (sponsors.length > 3 || !sponsors.some(({ userId }) => userId === createBy)) refuse(-400, '发起人不正确')
  const reminders = (parseJson<StoredReminder[]>(model.meetingNotice) ?? []).map(
    ({ timeType, noticeType, specificTime }) => ({ timeType, noticeType, specificTime }),
  )
  return {
    start,
    end,
    meetingPassword,
    reminders,
    meetingTopic: model.meetingTopic || refuse(-400, '会议主题不能为空'),
    meetingSource: model.meetingSource ?? 'APP',
    remark: model.remark,
  }
}

function invite(world: World, meeting: StoredMeeting, userIds: string[]) {
  raiseMessage(world, userIds, meetingInvitation(world, meeting))
  afterInvited.forEach((follow) => follow(meeting, userIds, world))
}

/** Sets a meeting's members. Members who stay keep their answer; the others are marked as removed. */
function setMembers(world: World, meeting: StoredMeeting, model: MeetingModel) {
  const invited: string[] = []
  const place = (users: DiscussMeetingUser[] | undefined, userType: MemberRole) =>
    (users ?? []).map(({ userId }): StoredMember => {
      const former = memberOf(meeting, userOf(world, userId).id)
      if (former && former.status !== 'Remove') return { ...former, userType }
      if (userId !== meeting.createBy) invited.push(userId)
      return { userId, userType, status: userType === 'Initiator' ? 'Agree' : 'Init', inviteTime: Date.now() }
    })
  const listed = [...place(model.initiatorUsers, 'Initiator'), ...place(model.attendeeUsers, 'Attendee')]
  const others = meeting.members.filter(({ userId }) => !listed.some((member) => member.userId === userId))
  for (const member of others) if (member.userType !== 'Assistant') member.status = 'Remove'
  meeting.members = [...listed, ...others]
  if (invited.length) invite(world, meeting, invited)
}

export const meetings = serve(
  {
    '/discuss-meeting/meetingCount': (_, { world, user }) => ({
      data: placesOf(world, user.id).filter(
        ({ meeting, member }) => isNotOver(meeting) && member.status !== 'Refuse',
      ).length,
    }),

    '/discuss-meeting/page': ({ page, size, query, sort }, { world, user }) => {
      const places = placesOf(world, user.id)
        .filter(({ meeting }) => matches(query.args, meeting.meetingTopic))
        .filter(({ meeting }) => ['All', meeting.meetingState].includes(query.meetingState))
        .sort((a, b) =>
          sort.inviteTime ? b.member.inviteTime - a.member.inviteTime : b.meeting.start - a.meeting.start,
        )
      const located = places.findIndex(({ meeting }) => meeting.id === query.meetingId)
      const rows = places.map(({ meeting, member }) => rowView(world, meeting, member))
      return paged({ page: located < 0 ? page : Math.floor(located / size) + 1, size }, rows)
    },

    '/discuss-meeting/detail': detail,
    '/discuss-meeting/getDiscussMeetingById': (_, context) => detail(context.query, context),

    '/discuss-meeting/get': ({ id }, context) => {
      const { world } = context
      const meeting = created(id, context)
      return {
        data: {
          id,
          ...pick(meeting, 'meetingTopic', 'meetingState', 'meetingSource', 'meetingPassword', 'remark'),
          startTime: timeText(meeting.start),
          endTime: timeText(meeting.end),
          passwordEnable: !!meeting.meetingPassword,
          initiatorUsers: inRole(world, meeting, 'Initiator'),
          attendeeUsers: inRole(world, meeting, 'Attendee'),
          meetingNoticeList: meeting.reminders,
        },
      }
    },

    '/discuss-meeting/add': ({ model }, { world, user }) => {
      const meeting: StoredMeeting = {
        ...plannedFields(model, user.id),
        id: newId(world, 'meeting'),
        meetingCode: meetingCodeAt(meetingsIn(world).length),
        meetingState: 'NotStarted',
        createBy: user.id,
        members: [],
      }
      setMembers(world, meeting, model)
      meetingsIn(world).push(meeting)
      return {}
    },

    '/discuss-meeting/update': ({ model }, context) => {
      const meeting = managed(model.id, context)
      if (meeting.meetingState === 'NotStarted')
        Object.assign(meeting, plannedFields(model, meeting.createBy))
      setMembers(context.world, meeting, model)
      return {}
    },

    '/discuss-meeting/cancel': ({ id }, context) => {
      const meeting = managed(id, context)
      if (meeting.meetingState === 'InProgress') refuse(-400, '会议已开始，无法取消')
      meeting.meetingState = 'Canceled'
      return {}
    },

    '/discuss-meeting/operate': ({ id, type }, { world, user }) => {
      const { meeting, member } = meetingFor(world, id, user.id)
      if (!isNotOver(meeting)) refuse(-400, `会议${STATE_NAMES[meeting.meetingState]}`)
      // A member who has accepted the meeting may still refuse it. A refusal is final.
      if (member.status === 'Refuse' && type !== 'Refuse') refuse(-400, '本次邀请已失效')
      member.status = type
      return {}
    },

    '/physician/getFrontPhysicianUser': (body, { world }) => {
      const { searchType, args } = body.query ?? {}
      const doctors = usersIn(world).filter(({ id, role, physician }) =>
        searchType === 'id'
          ? id === args
          : role === 'Doctor' && physician?.isAudited && matches(args, physician.name),
      )
      return paged(
        body,
        doctors.map(({ id }) => meetingUser(world, id)),
      )
    },
  },
  {
    title: '病例讨论',
    controls: {
      setMeetingState: control(
        '改变会议状态',
        { meetingId: MEETING.planned as string, state: 'InProgress' },
        ({ meetingId, state }, world) => {
          requireRow(meetingsIn(world), meetingId).meetingState = state as MeetingState
        },
        { state: Object.keys(STATE_NAMES) },
      ),
    },
  },
)
