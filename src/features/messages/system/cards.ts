import type { Tone } from '@/components/tone'
import { linkTo } from '@/urls/links'
import type { SystemMessage } from '../api'
import { addressOf, researchNewsAddress, type Address } from './addresses'

/** What the card of a system message shows. */
export interface Card {
  title?: string
  /** Whether the title is grey. */
  faded?: boolean
  verdict?: 'passed' | 'refused' | 'other'
  lines?: (string | false | undefined)[]
  /** Whether the lines are cut after two rows. */
  brief?: boolean
  markup?: string
  /** The text at the bottom of the card. With `target` it is a button of its own. */
  label?: { text: string; tone?: Tone; target?: () => Address }
  arrow?: boolean
  /** Gives the address that a tap on the card opens. */
  target?: () => Address
}

type Drawing = (message: SystemMessage) => Card

const subject = (message: SystemMessage) => () => addressOf(message)
const article = (message: SystemMessage, type?: string) => () =>
  linkTo('pages/article/teaching-detail', { id: message.targetId, type })

const systemMessageItem: Drawing = (message) => {
  const { messageType, isEffective, msgExtData: { originType, originTypeDesc } = {} } = message
  const isCertification = messageType === 'Certification'
  const labels = {
    PhysicianAudited: { text: isCertification ? '邀请患者' : '创建团队' },
    PhysicianAuditReject: isEffective ? { text: '重新认证' } : undefined,
    PhysicianFiling: { text: '开启问诊', target: () => linkTo('pages/team/add', { type: 'Personal' }) },
  }
  return {
    title: isCertification ? originTypeDesc : message.title,
    markup: message.showDesc,
    label: originType && labels[originType],
    target: isCertification || messageType === 'TeamPatientTransfer' ? subject(message) : undefined,
  }
}

const transferItem: Drawing = (message) => ({
  title: message.title,
  lines: [message.content],
  arrow: true,
  target: message.messageType === 'SystemPhysician' ? article(message) : subject(message),
})

const shareItem: Drawing = (message) => {
  const { planName, name = '', positionName, messageTitle = '' } = message.msgExtData ?? {}
  return {
    title: planName,
    lines: [`分享人：${name}${positionName ? `(${positionName})` : ''}`, `来源团队：${messageTitle}`],
    arrow: true,
    target: subject(message),
  }
}

const VERDICTS: Partial<Record<string, Card['verdict']>> = { Approved: 'passed', Refuse: 'refused' }

const projectAudit: Drawing = (message) => {
  const { auditStatus = '', projectName = '', recoverTime, stopTime, subType } = message.msgExtData ?? {}
  return {
    title: message.title,
    verdict: VERDICTS[auditStatus] ?? 'other',
    lines: [message.content, !recoverTime && !stopTime && `项目名称：${projectName}`],
    label:
      subType === 'projectProgress'
        ? { text: '查看详情', target: () => researchNewsAddress(message) }
        : { text: '请移步PC端查看', tone: 'neutral' },
  }
}

const systemPhysician: Drawing = (message) => {
  const isWeekly = message.messageType === 'SummaryWeekly'
  return {
    title: isWeekly ? '您的一周小结已出炉' : message.title,
    lines: [isWeekly ? message.content : message.showDesc],
    brief: true,
    arrow: true,
    target:
      isWeekly || message.messageType === 'SystemPhysician'
        ? subject(message)
        : article(message, 'systemPatient'),
  }
}

const mdtRemind: Drawing = (message) => {
  const { type, confirmType } = message.msgExtData ?? {}
  const card = { title: message.title, faded: message.status === 'Read', target: subject(message) }
  if (type !== 'FollowUpPackage') {
    const text = [1, 3].includes(Number(type)) ? '立即设置' : '订单详情'
    return { ...card, markup: message.content, label: { text } }
  }
  const text = confirmType === 'ToConfirm' ? '待确认' : '已确认'
  return {
    ...card,
    markup: message.showDesc,
    label: { text, tone: confirmType === 'Confirm' ? 'success' : 'warning' },
  }
}

const DRAWINGS = new Map([
  ['TeamPatientTransfer', transferItem],
  ['SystemPhysician', systemPhysician],
  ['SummaryWeekly', systemPhysician],
  ['SharePlan', shareItem],
  ['ProjectAudit', projectAudit],
  ['MdtSystem', mdtRemind],
])

/** What the card of a message shows. The kind of the list decides that, whatever the kind of the message. */
export const cardOf = (listKind: string | undefined, message: SystemMessage) =>
  (DRAWINGS.get(listKind ?? '') ?? systemMessageItem)(message)
