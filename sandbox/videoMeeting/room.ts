import type { MemberRow } from '@/features/video-meeting/api'
import { afterInvited, isNotOver } from '../meetings/meetings'
import { MEETING, meetingFor, meetingsIn, memberOf, memberView, type StoredMember } from '../seed/meetings'
import { userOf } from '../seed/users'
import { control, requireRow, refuse, serve } from '../serve'
import type { World } from '../world'
import { acceptMember, issueChannelToken, notify, platformCode, seatAt, devicesIn, uidOf } from './channels'
import { sharePage } from './sharePage'

const ROLE_NAMES = { Initiator: '发起人', Attendee: '参会人', Assistant: '会议助理' }

const isInvited = ({ status }: StoredMember) => status !== 'Remove' && status !== 'Refuse'

const rowOf = (world: World, member: StoredMember): MemberRow => ({
  ...memberView(world, member),
  uid: uidOf(world, member.userId),
  userTypeDesc: ROLE_NAMES[member.userType],
})

afterInvited.push((meeting, _, world) => {
  if (meeting.meetingState === 'InProgress')
    notify(world, meeting, { meetingCommand: 'MemberChange', senderUid: 0 })
})

export const videoMeeting = serve(
  {
    '/discuss-meeting/getToken': ({ id, password }, { world, user }) => {
      const meeting = meetingsIn(world).find((row) => row.id === id) ?? refuse(-2, '会议不存在')
      const member = memberOf(meeting, user.id)
      if (!member || !isInvited(member)) refuse(-5, '您不是本次会议的成员')
      if (meeting.meetingState === 'Canceled') refuse(-404, '该会议已取消')
      if (!isNotOver(meeting)) refuse(-403, '该会议已结束')
      if (meeting.meetingPassword && !password) refuse(-401, '请输入会议密码')
      if (meeting.meetingPassword && password !== meeting.meetingPassword) refuse(-402, '会议密码错误')

      const { meetingCode, meetingTopic, meetingSource } = meeting
      const row = rowOf(world, member)
      const seat = seatAt(world, meeting, row.uid)
      return {
        data: {
          ...row,
          meetingCode,
          meetingTopic,
          meetingSource,
          appId: 'sandbox',
          token: issueChannelToken(world, { meeting, userId: user.id }),
          online: !!seat,
          result: seat && { platformStr: seat.platform },
          extConfig: { virtualNum: 0 },
        },
      }
    },

    '/discuss-meeting/member': ({ id }, { world, user }) => ({
      list: meetingFor(world, id, user.id)
        .meeting.members.filter(isInvited)
        .map((member) => rowOf(world, member)),
    }),

    '/discuss-meeting/leave': ({ meetingCode, type }, { world, user }) => {
      const { id } = meetingsIn(world).find((row) => row.meetingCode === meetingCode) ?? {}
      const { meeting, member } = meetingFor(world, id, user.id)
      if (type !== 'Finish') return {}
      const isSponsor = member.userType === 'Initiator' && meeting.meetingSource !== 'MP'
      if (!isSponsor && member.userType !== 'Assistant') refuse(-403, '您无权结束会议')
      meeting.meetingState = 'Finished'
      notify(world, meeting, { meetingCommand: 'FinishMeeting', senderUid: uidOf(world, user.id) })
      return {}
    },

    '/discuss-meeting/command': ({ command, commandId, meetingId, userIdList }, { world, user, headers }) => {
      const { meeting, member } = meetingFor(world, meetingId, user.id)
      if (member.userType === 'Attendee' && userIdList.some((id) => id !== user.id))
        refuse(-403, '您无权管理成员')
      notify(world, meeting, {
        meetingCommand: command,
        commandId,
        userIds: userIdList,
        senderUid: uidOf(world, user.id),
        clientPlatform: platformCode(headers.get('X-System')?.split(' ')[0]),
      })
      return {}
    },
  },
  {
    title: '视频会议',
    sockets: { '/meeting-socket': acceptMember },
    pages: { '/sandbox/meeting-share': sharePage },
    controls: {
      meetingCommand: control(
        '主持人关闭成员的麦克风或摄像头',
        { meetingId: MEETING.running as string, user: 'doctor', command: 'DisableAudio' },
        ({ meetingId, user, command }, world) =>
          notify(world, requireRow(meetingsIn(world), meetingId), {
            meetingCommand: command,
            senderUid: 0,
            userIds: [userOf(world, user).id],
          }),
        { command: ['DisableAudio', 'DisableCamera'] },
      ),
      meetingShare: control(
        '成员共享屏幕（打开返回的地址）',
        { meetingId: MEETING.running as string, user: 'colleague-1' },
        (query, world) => `${world.origin}/sandbox/meeting-share?${new URLSearchParams(query)}`,
      ),
      dropMeetingSocket: control('断开会议连接', { user: 'doctor' }, ({ user }, world) => {
        const { id } = userOf(world, user)
        for (const seat of devicesIn(world)) if (seat.userId === id) seat.socket.terminate()
      }),
    },
  },
)
