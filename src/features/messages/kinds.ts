import IconMention from '~icons/tabler/at'
import IconBell from '~icons/tabler/bell-filled'
import IconPlan from '~icons/tabler/calendar-share'
import IconWeek from '~icons/tabler/chart-area-line'
import IconResearch from '~icons/tabler/flask'
import IconCertified from '~icons/tabler/shield-check'
import IconInquiry from '~icons/tabler/stethoscope'
import IconTransfer from '~icons/tabler/transfer'
import IconCheckIn from '~icons/tabler/user-plus'
import { getUserId } from '@/common/server/session'
import type { CardIconLook } from '@/components/cardIcon'
import { logger } from '@/platform/logger'
import type { MessageKind } from './api'

interface Kind extends CardIconLook {
  /** The title of the list with the messages of this kind. */
  title: string
  /** The analytics event for opening that list. */
  event?: string
}

const messageTypeMap = {
  TeamPatientTransfer: { title: '转移团队', icon: IconTransfer, background: '#7357e0' },
  PatientBind: { title: '患者报到', icon: IconCheckIn, background: '#22a565' },
  SystemPhysician: {
    title: '系统消息',
    icon: IconBell,
    background: '#386ef5',
    event: 'doctor_message_system',
  },
  SharePlan: { title: '管理计划', icon: IconPlan, background: '#14b3a2' },
  SummaryWeekly: { title: '一周小结', icon: IconWeek, background: '#f08a3c' },
  ProjectAudit: { title: '科研库消息', icon: IconResearch, background: '#5561d6' },
  Transfer: {
    title: '@提醒消息',
    icon: IconMention,
    background: '#ec5a52',
    event: 'doctor_Circulation_message',
  },
  Certification: { title: '实名认证', icon: IconCertified, background: '#2c9be8' },
  MdtSystem: { title: '线上问诊提醒', icon: IconInquiry, background: '#e8a317' },
} satisfies Record<MessageKind, Kind>

const OTHER: Kind = { title: '消息', icon: IconBell, background: '#386ef5' }

export const isKnownKind = (name: string): name is MessageKind => Object.hasOwn(messageTypeMap, name)

export const messageKindOf = (name = ''): Kind => (isKnownKind(name) ? messageTypeMap[name] : OTHER)

export function trackListOpening(name: string) {
  const { event } = messageKindOf(name)
  if (event) logger.track(event, { user_id: getUserId() })
}
