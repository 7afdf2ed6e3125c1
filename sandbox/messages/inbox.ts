// One user's system messages: those in the table, and those worked out from other tables, such as transfers.
import type { MessageGroup, MessageKind, SystemMessage } from '@/features/messages/api'
import { checkInTitle } from '../checkIns'
import { escapeHtml } from '../engine/html'
import { daysAgo, timeText } from '../seed/dates'
import { messagesOf } from '../seed/messages'
import { packagesIn } from '../seed/packages'
import { patientOf, teamPatientOf, teamPatientsIn } from '../seed/patients'
import { planSharesIn, plansIn } from '../seed/plans'
import { systemMessagesIn, type StoredSystemMessage } from '../seed/systemMessages'
import { leadOf, memberOf, teamNameOf, teamsIn } from '../seed/teams'
import { transfersIn } from '../seed/transfers'
import { physicianOf } from '../seed/users'
import { requireRow, type Context } from '../serve'
import { isReceiver } from '../transfers'
import { roomsOf } from '../unread'
import { table } from '../world'

export type ReceivedMessage = Omit<StoredSystemMessage, 'userId'>

export const KIND_NAMES: Record<MessageKind, string> = {
  TeamPatientTransfer: '转移团队',
  PatientBind: '患者报到',
  SystemPhysician: '系统消息',
  SharePlan: '管理计划',
  SummaryWeekly: '一周小结',
  ProjectAudit: '科研库消息',
  Transfer: '@提醒消息',
  Certification: '实名认证',
  MdtSystem: '线上问诊提醒',
}

const checkIns = ({ world, user }: Context) =>
  teamPatientsIn(world)
    .filter(({ status, teamId }) => status === 'Init' && memberOf(world, teamId, user.id))
    .map(({ id, patientId, teamId, createdAt }): ReceivedMessage => {
      const title = checkInTitle(world, { patientId, teamId })
      const showDesc = '请及时审核患者的报到申请。'
      return {
        id: `check-in-${id}`,
        messageType: 'PatientBind',
        title,
        showDesc,
        createTimestamps: createdAt,
      }
    })

const TRANSFER_STEPS = {
  Submit: '患者转移申请',
  Audited: '转移申请已通过',
  Rejected: '转移申请已拒绝',
} as const

/** System messages about transfers. The receiver is told of patients who wait, the applicant of each decision. */
const transferSteps = (context: Context) =>
  transfersIn(context.world).flatMap((transfer) => {
    const { world, user } = context
    const { id, fromTeamId, toTeamId, applicantUserId, createdAt } = transfer
    const to = transfer.toTeamName ?? `${physicianOf(world, transfer.toTeamUserId)?.name}医生`
    const teamDeleted = teamsIn(world).some(
      (team) => team.deleted && [fromTeamId, toTeamId].includes(team.id),
    )
    return (['Submit', 'Audited', 'Rejected'] as const).flatMap((step): ReceivedMessage[] => {
      const entries = transfer.entries.filter(({ status }) => status === step)
      const isTold = step === 'Submit' ? isReceiver(context, transfer) : applicantUserId === user.id
      if (!isTold || !entries.length) return []
      const names = entries.map(({ patientId }) => patientOf(world, patientId)?.name).join('、')
      return [
        {
          id: `${id}-${step}`,
          messageType: 'TeamPatientTransfer',
          createTimestamps: createdAt,
          title: TRANSFER_STEPS[step],
          content:
            step === 'Rejected'
              ? `${to}拒绝接收${names}`
              : `${names}：由${teamNameOf(world, fromTeamId)}转给${to}`,
          msgExtData: { TransferAuditMsg: step, TransferId: id, teamDeleted },
        },
      ]
    })
  })

const planShares = ({ world, user }: Context) =>
  planSharesIn(world)
    .filter(({ teamId }) => memberOf(world, teamId, user.id))
    .map(({ planId, teamId, byUserId, sharedAt }): ReceivedMessage => {
      const { planName, teamId: fromTeamId } = requireRow(plansIn(world), planId)
      const { name, positionName } = physicianOf(world, byUserId) ?? {}
      return {
        id: `share-${planId}-${teamId}-${sharedAt}`,
        messageType: 'SharePlan',
        createTimestamps: sharedAt,
        title: `${name}分享了“${planName}”`,
        msgExtData: {
          planId,
          planName,
          teamId,
          name,
          positionName,
          teamName: teamNameOf(world, teamId),
          messageTitle: teamNameOf(world, fromTeamId),
        },
      }
    })

const packageOrders = ({ world, user }: Context) =>
  packagesIn(world)
    .filter(({ teamId, cancelledAt, confirmBy, isRenewal }) => {
      return (confirmBy || isRenewal) && !cancelledAt && leadOf(world, teamId)?.userId === user.id
    })
    .map(({ id, patientId, days, paidAt, status }): ReceivedMessage => ({
      id: `order-${id}`,
      messageType: 'MdtSystem',
      title: '随访服务包订单',
      createTimestamps: paidAt,
      showDesc: `<b>${escapeHtml(patientOf(world, patientId)?.name ?? '')}</b>购买了${days}天的随访服务包。`,
      msgExtData: {
        type: 'FollowUpPackage',
        tradeId: id,
        confirmType: status === 'ToBeServered' ? 'ToConfirm' : 'Confirm',
      },
    }))

/** System messages for the chat messages that mention the user `of`, or anybody, in the caller's rooms. */
export function mentions(context: Context, { of, allTeam = true }: { of?: string; allTeam?: boolean }) {
  const { world } = context
  return roomsOf(context, allTeam)
    .flatMap((room) => messagesOf(world, room.id))
    .filter(({ receiveUserList }) => receiveUserList?.some(({ userId }) => !of || userId === of))
    .map(({ id, teamId, patientId, senderName, content = '', createTimestamps }): ReceivedMessage => ({
      id: `mention-${id}`,
      messageType: 'Transfer',
      targetId: id,
      createTimestamps,
      content: `${senderName}：${content.replaceAll('<br/>', ' ')}`,
      bindStatus: teamPatientOf(world, teamId, patientId)?.status,
      msgExtData: {
        patientName: patientOf(world, patientId)?.name ?? senderName,
        patientHeadPic: patientOf(world, patientId)?.headPic,
        teamName: teamNameOf(world, teamId),
        imChatRoom: { teamId, patientId },
      },
    }))
}

export const newestFirst = <Row extends { createTimestamps: number }>(rows: Row[]) =>
  [...rows].reverse().sort((a, b) => b.createTimestamps - a.createTimestamps)

export const inboxOf = (context: Context, messageType?: string): ReceivedMessage[] =>
  newestFirst([
    ...systemMessagesIn(context.world).filter(({ userId }) => userId === context.user.id),
    ...checkIns(context),
    ...transferSteps(context),
    ...planShares(context),
    ...packageOrders(context),
    ...mentions(context, { of: context.user.id }),
  ]).filter((message) => !messageType || message.messageType === messageType)

/** Whether a system message is read, by user and message id. Without an entry, it counts as read after two days. */
const readIn = table(() => new Map<string, boolean>())

export const isUnread = ({ world, user }: Context, { id, createTimestamps }: ReceivedMessage) =>
  !(readIn(world).get(`${user.id} ${id}`) ?? createTimestamps < daysAgo(2, '00:00'))

export function setRead({ world, user }: Context, messages: ReceivedMessage[], read = true) {
  for (const { id } of messages) readIn(world).set(`${user.id} ${id}`, read)
}

export const systemMessageView = (context: Context, message: ReceivedMessage): SystemMessage => ({
  isEffective:
    message.msgExtData?.originType !== 'PhysicianAuditReject' ||
    context.user.physician?.tempStatus === 'Refused',
  ...message,
  createTime: timeText(message.createTimestamps),
  status: isUnread(context, message) ? 'Unread' : 'Read',
})

/** The kinds of system messages that the user has, with one row for each. */
export function messageGroups(context: Context): MessageGroup[] {
  const inbox = inboxOf(context)
  return Object.entries(KIND_NAMES).flatMap(([messageType, messageTypeDesc]) => {
    const messages = inbox.filter((message) => message.messageType === messageType)
    if (!messages[0]) return []
    const { title, content, createTimestamps: createTimestamp } = messages[0]
    const unreadCount = messages.filter((message) => isUnread(context, message)).length
    return { messageType, messageTypeDesc, title, content, createTimestamp, unreadCount }
  })
}
