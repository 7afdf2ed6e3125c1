import type { CertificationEvent, MessageKind, SystemMessage } from '@/features/messages/api'
import { escapeHtml } from '../engine/html'
import { newId, table, type World } from '../world'
import { CONSULTATION } from './consultations'
import { daysAgo } from './dates'
import { MEETING, meetingsIn, meetingUser, timeSpanOf, type StoredMeeting } from './meetings'
import { patientsIn } from './patients'
import { projectCasesIn } from './todos'

export type MessageDraft = Omit<SystemMessage, 'id' | 'createTimestamps' | 'createTime' | 'status'> & {
  messageType: MessageKind
}

export type StoredSystemMessage = MessageDraft & { id: string; userId: string; createTimestamps: number }

const CERTIFICATION_TEXTS = {
  PhysicianAudited: ['认证通过', '您的实名认证已通过审核，现在可以邀请患者加入团队了。'],
  PhysicianAuditReject: ['认证未通过', '您的实名认证未通过审核。原因：'],
  PhysicianFiling: ['备案成功', '您已完成互联网医院备案，可以开启线上问诊并开具处方。'],
} as const

export function certificationMessage(originType: CertificationEvent, reason = ''): MessageDraft {
  const [title, text] = CERTIFICATION_TEXTS[originType]
  return {
    messageType: 'Certification',
    title,
    content: text + reason,
    showDesc: reason ? `${text}<b>${escapeHtml(reason)}</b>` : text,
    msgExtData: { originType, originTypeDesc: title },
  }
}

const told = (
  messageType: MessageKind,
  title: string,
  content: string,
  rest?: Partial<MessageDraft>,
): MessageDraft => ({
  messageType,
  title,
  content,
  showDesc: content,
  ...rest,
})

const weekly = (weeksAgo: number) =>
  told('SummaryWeekly', '您的一周小结已出炉', '新增了多少患者，哪些患者需要关注，点击查看详情。', {
    pushLinkUrl: `/pages/message/week?id=week-${weeksAgo}`,
  })

/** An invitation to a meeting. Only from this message does the meeting's page offer to accept or refuse. */
export function meetingInvitation(world: World, meeting: StoredMeeting) {
  const creator = meetingUser(world, meeting.createBy).userName
  const content = `${creator}邀请您参加“${meeting.meetingTopic}”，时间：${timeSpanOf(meeting)}。`
  return told('SystemPhysician', '病例讨论邀请', content, {
    pushLinkUrl: `/pages/medical/medical-detail?id=${meeting.id}&source=message`,
  })
}

/** The seeded meetings' invitations that await an answer. */
const openInvitations = (world: World) =>
  meetingsIn(world)
    .filter(({ id }) => id === MEETING.planned || id === MEETING.invited)
    .flatMap((meeting) =>
      meeting.members
        .filter(({ status }) => status === 'Init')
        .map(({ userId, inviteTime }): StoredSystemMessage => ({
          ...meetingInvitation(world, meeting),
          id: `invitation-${meeting.id}-${userId}`,
          userId,
          createTimestamps: inviteTime,
        })),
    )

function progressReport(world: World) {
  const projectName = '肺癌真实世界研究'
  const rows = projectCasesIn(world)
    .filter((each) => each.projectName === projectName && each.caseCode)
    .map(({ caseCode, patientId, teamId, remark }) => ({
      病例编号: caseCode,
      patientId,
      teamId,
      待处理: remark,
      患者: patientsIn(world).find(({ id }) => id === patientId)?.name,
    }))
  const detailCopywriting = `本周有${rows.length}例病例需要您处理。`
  return told('ProjectAudit', '项目进展周报', detailCopywriting, {
    msgExtData: {
      projectName,
      subType: 'projectProgress',
      projectMessageTitle: `${projectName}本周进展`,
      detailCopywriting,
      tableData: { headers: ['病例编号', 'patientId', '患者', '待处理'], rows },
    },
  })
}

/** The system messages of the first doctor, each with its age in days. */
const seeded = (world: World): [number, MessageDraft][] => [
  [400, certificationMessage('PhysicianAuditReject', '执业证书照片不清晰')],
  [399, certificationMessage('PhysicianAudited')],
  [390, certificationMessage('PhysicianFiling')],
  [7, weekly(1)],
  [0, weekly(0)],
  [
    21,
    told('SystemPhysician', '电子名片已上线', '患者扫描您的名片即可报到，快去看看吧。', {
      pushLinkUrl: '/pages/physician/business-card',
    }),
  ],
  [
    5,
    told('SystemPhysician', '患教资料更新：靶向药皮疹', '皮疹的居家护理要点已更新，可以转告您的患者。', {
      h5LinkUrl: `${world.origin}/sandbox/reading`,
    }),
  ],
  [
    60,
    told('TeamPatientTransfer', '转移申请已拒绝', '术后康复组拒绝了您的患者转移申请。', {
      msgExtData: { TransferAuditMsg: 'Rejected', teamDeleted: true },
    }),
  ],
  [
    45,
    told('ProjectAudit', '项目审核未通过', '请补充伦理批件后重新提交。', {
      msgExtData: { auditStatus: 'Refuse', projectName: '止吐方案观察' },
    }),
  ],
  [
    38,
    told('ProjectAudit', '项目审核通过', '项目已开通，可以开始入组病例。', {
      msgExtData: { auditStatus: 'Approved', projectName: '止吐方案观察' },
    }),
  ],
  [4, progressReport(world)],
  [
    380,
    told('MdtSystem', '请绑定银行卡', '绑定银行卡后，问诊收入才能按月结算。', { msgExtData: { type: 1 } }),
  ],
  [370, told('MdtSystem', '请完善接诊设置', '设置接诊价格后即可参加MDT问诊。', { msgExtData: { type: 3 } })],
  [
    1,
    told('MdtSystem', '您有新的MDT问诊订单', '患者已完成预约，请<b>提前查看病历资料</b>。', {
      msgExtData: { type: 2, tradeId: CONSULTATION.booked },
    }),
  ],
]

/** The system messages that are stored. Those that follow from other tables are in `messages/inbox.ts`. */
export const systemMessagesIn = table((world) => [
  ...seeded(world).map(([days, draft], index): StoredSystemMessage => ({
    ...draft,
    id: `system-message-${index + 1}`,
    userId: 'doctor',
    createTimestamps: daysAgo(days, days ? '10:20' : '00:00'),
  })),
  ...openInvitations(world),
])

/**
 * Sends a system message to these users. It shows in their message tab, its count and its search.
 *
 *     raiseMessage(world, leadId, { messageType: 'SystemPhysician', title, showDesc, pushLinkUrl })
 */
export function raiseMessage(world: World, userIds: string | readonly string[], draft: MessageDraft) {
  for (const userId of [userIds].flat()) {
    systemMessagesIn(world).push({
      ...draft,
      id: newId(world, 'system-message'),
      userId,
      createTimestamps: Date.now(),
    })
  }
}
