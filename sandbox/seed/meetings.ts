import dayjs from 'dayjs'
import type {
  DiscussMeetingUser,
  FileSource,
  MeetingSource,
  MeetingState,
  MemberRole,
  MemberStatus,
  StoredReminder,
} from '@/features/meetings/api'
import { requireRow, refuse } from '../serve'
import { table, type World } from '../world'
import { daysAgo, daysAhead, HOUR, minutesAgo } from './dates'
import { pdfDocument } from './documents'
import { userOf } from './users'

/** The ids of the seeded meetings. */
export const MEETING = {
  /** A meeting tomorrow, planned by `doctor`, with a password, reminders and files. `member` has yet to answer. */
  planned: 'meeting-planned',
  /** A running meeting, planned by `doctor`, no password. `member` and `colleague-1` to `-3` have accepted. */
  running: 'meeting-running',
  /** A running meeting, planned by `colleague-1`, with a password. `doctor` and `member` have accepted. */
  guarded: 'meeting-guarded',
  /** A meeting to which `doctor` is invited and has yet to answer. */
  invited: 'meeting-invited',
  /** A meeting that `doctor` planned in the mini-program; `member` is its assistant. */
  assisted: 'meeting-assisted',
  finished: 'meeting-finished',
  /** A finished meeting whose invitation `doctor` never answered. */
  missed: 'meeting-missed',
  /** A meeting whose invitation `doctor` refused. */
  refused: 'meeting-refused',
  cancelled: 'meeting-cancelled',
} as const

export const MEETING_PASSWORD = '2468'

export interface StoredMember {
  userId: string
  userType: MemberRole
  status: MemberStatus
  inviteTime: number
}

export interface StoredMeeting {
  id: string
  /** The name of the meeting's audio and video channel. */
  meetingCode: string
  meetingTopic: string
  start: number
  end: number
  meetingState: MeetingState
  meetingSource: MeetingSource
  createBy: string
  /** The password for joining, empty if the meeting has none. */
  meetingPassword: string
  remark?: string
  members: StoredMember[]
  reminders: StoredReminder[]
}

export interface StoredMeetingFile {
  id: string
  meetingId: string
  fileSource: FileSource
  userId: string
  fileType: string
  fileTitle: string
  fileUrl?: string
  created: number
  /** When a generated PDF is ready. If it has no `fileUrl` by then, generating it has failed. */
  readyAt?: number
}

export const meetingCodeAt = (position: number) => String(620_418_001 + position)

type People = Partial<Record<'sponsors' | 'assistants' | Exclude<MemberStatus, 'Remove'>, string[]>>
type Plan = [id: string, topic: string, start: number, state: MeetingState, People, Partial<StoredMeeting>?]

const colleagues = (...numbers: number[]) => numbers.map((number) => `colleague-${number}`)

// prettier-ignore
const plans = (): Plan[] => [
  [MEETING.planned, 'EGFR突变晚期肺腺癌靶向治疗后的局部处理', daysAhead(1, '15:00'), 'NotStarted',
    { sponsors: ['doctor', 'colleague-1'], Agree: colleagues(2, 3), Init: ['member', 'waiting'], Refuse: colleagues(4) },
    {
      meetingPassword: MEETING_PASSWORD,
      remark: '请提前阅读讨论文件，影像科准备近两次胸部CT的对比。',
      reminders: [{ timeType: 'Minutes15', noticeType: 'System' }, { timeType: 'Day1', noticeType: 'All' }],
    }],
  [MEETING.running, '结肠癌肝转移进展后的二线方案', minutesAgo(10), 'InProgress',
    { sponsors: ['doctor'], Agree: ['member', ...colleagues(1, 2, 3)], Init: colleagues(7) }],
  [MEETING.guarded, '肺结节多学科阅片会', minutesAgo(25), 'InProgress',
    { sponsors: colleagues(1), Agree: ['doctor', 'member', 'colleague-3'] }, { meetingPassword: MEETING_PASSWORD }],
  [MEETING.invited, 'HER2阳性乳腺癌术后辅助治疗', daysAhead(3, '10:00'), 'NotStarted',
    { sponsors: colleagues(6, 14), Init: ['doctor', 'member'], Agree: colleagues(2) }, { meetingSource: 'PC' }],
  [MEETING.assisted, '免疫相关甲状腺功能减退的管理', daysAhead(6, '19:30'), 'NotStarted',
    { sponsors: ['doctor'], assistants: ['member'], Agree: colleagues(5, 7) }, { meetingSource: 'MP' }],
  [MEETING.finished, '胃癌免疫联合化疗的疗效评估', daysAgo(4, '14:00'), 'Finished',
    { sponsors: ['doctor'], Agree: ['member', ...colleagues(7, 15)] }],
  [MEETING.missed, '局部晚期食管癌的放疗靶区', daysAgo(8, '16:00'), 'Finished',
    { sponsors: colleagues(2), Init: ['doctor'], Agree: colleagues(13) }],
  [MEETING.refused, '淋巴瘤疑难病理读片', daysAhead(9, '09:30'), 'NotStarted',
    { sponsors: colleagues(4), Refuse: ['doctor'], Agree: colleagues(10) }],
  [MEETING.cancelled, '小细胞肺癌脑转移的处理', daysAgo(2, '11:00'), 'Canceled',
    { sponsors: ['doctor'], Agree: colleagues(2), Init: ['member'] }],
  ...Array.from({ length: 24 }, (_, week): Plan => [
    `meeting-weekly-${24 - week}`, `胸部肿瘤每周病例讨论（第${24 - week}期）`, daysAgo(14 + 7 * week, '16:30'), 'Finished',
    { sponsors: colleagues(1), Agree: ['doctor', ...colleagues(2, 3, 4)] },
  ]),
]

function seedMeeting([id, meetingTopic, start, meetingState, people, rest]: Plan, position: number) {
  const inviteTime = Math.min(start, daysAgo(0, '00:00')) - (position + 1) * HOUR
  const members = (userIds: string[] | undefined, userType: MemberRole, status: MemberStatus) =>
    (userIds ?? []).map((userId) => ({ userId, userType, status, inviteTime }))
  return {
    id,
    meetingCode: meetingCodeAt(position),
    meetingTopic,
    start,
    end: start + HOUR,
    meetingState,
    meetingSource: 'APP',
    createBy: people.sponsors?.[0] ?? '',
    meetingPassword: '',
    members: [
      ...members(people.sponsors, 'Initiator', 'Agree'),
      ...members(people.assistants, 'Assistant', 'Agree'),
      ...(['Agree', 'Init', 'Refuse'] as const).flatMap((status) =>
        members(people[status], 'Attendee', status),
      ),
    ],
    reminders: [],
    ...rest,
  } satisfies StoredMeeting
}

export const meetingsIn = table((): StoredMeeting[] => plans().map(seedMeeting))

export const meetingFilesIn = table((world): StoredMeetingFile[] => {
  const file = (id: string, meetingId: string, userId: string, fileTitle: string, lines?: string[]) => ({
    id,
    meetingId,
    fileSource: 'System' as const,
    userId,
    fileType: 'PDF',
    fileTitle,
    fileUrl: lines && pdfDocument(world, fileTitle, lines),
    created: daysAgo(5, '10:20'),
    readyAt: 0,
  })
  const uploaded = { fileSource: 'Participant', readyAt: undefined } as const
  // prettier-ignore
  return [
    file('meeting-file-lung', MEETING.planned, 'doctor', '肺腺癌病例摘要', [
      '讨论目标：残留病灶是否需要局部治疗', '诊断：肺腺癌 T2aN2M1a，EGFR 19del', '治疗：奥希替尼 80mg 每日一次', '疗效评价：部分缓解',
    ]),
    file('meeting-file-scans', MEETING.planned, 'colleague-3', '近一年胸部CT变化与靶病灶测量汇总（含放疗后改变）', [
      '右肺上叶病灶最大径：38mm → 22mm → 17mm → 16mm', '未见新发病灶',
    ]),
    file('meeting-file-failed', MEETING.planned, 'doctor', '血常规趋势'),
    {
      ...file('meeting-file-slides', MEETING.planned, 'colleague-2', '寡残留病灶的放疗时机', ['一、适应人群', '二、剂量与分割', '三、放射性肺炎的预防']),
      ...uploaded,
      fileType: 'PPTX',
    },
    file('meeting-file-stomach', MEETING.finished, 'doctor', '胃腺癌病例摘要', ['诊断：胃腺癌 T4aN2M1', '治疗：化疗联合免疫治疗六个周期']),
  ]
})

export const timeSpanOf = ({ start, end }: StoredMeeting) =>
  `${dayjs(start).format('YYYY年MM月DD日 HH:mm')}-${dayjs(end).format('HH:mm')}`

export const memberOf = (meeting: StoredMeeting, userId: string) =>
  meeting.members.find((member) => member.userId === userId)

/** A meeting, with the caller's row among its members. Refuses a caller who is not a member. */
export function meetingFor(world: World, id: string | undefined, userId: string) {
  const meeting = requireRow(meetingsIn(world), id)
  return { meeting, member: memberOf(meeting, userId) ?? refuse(-403, '您不是本次会议的成员') }
}

/** A doctor in the fields that the meeting screens read. */
export function meetingUser(world: World, userId: string): DiscussMeetingUser {
  const { id, name, positionName, careSiteName, departmentName, headImg } =
    userOf(world, userId).physician ?? {}
  return { id, userId, userName: name, positionName, careSiteName, departmentName, headPic: headImg }
}

export const memberView = (world: World, { userId, userType, status }: StoredMember): DiscussMeetingUser => ({
  ...meetingUser(world, userId),
  userType,
  status,
  source: 'Hospital',
})
