import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { bankCardLink } from '@/features/bills/bankAccount'
import { ORDER_KIND } from '@/features/orders/routing'
import { withQuery } from '@/runtime/address'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import { linkToUntrusted } from '@/urls/serverTexts'
import type { SystemMessage } from '../api'

/** The address of the page that a message leads to, if any. Some addresses depend on an answer from the server. */
export type Address = string | undefined | Promise<string | undefined>

/** Gives the address of the page that a message leads to, and stores what that page needs. */
type Target = (message: SystemMessage) => Address

const businessCard = () => linkTo('pages/physician/business-card')
const teamList = () => linkTo('pages/team/list')

const certification: Target = ({ msgExtData, isEffective }) =>
  msgExtData?.originType &&
  {
    PhysicianAudited: businessCard(),
    PhysicianAuditReject: isEffective ? linkTo('pages/user/userInfo', { from: 'message' }) : undefined,
    PhysicianFiling: teamList(),
  }[msgExtData.originType]

const transferRequest: Target = ({ msgExtData = {} }) => {
  const { teamDeleted, TransferAuditMsg: step, TransferId: transferId } = msgExtData
  if (teamDeleted) return void msg('该条转移记录已失效')
  const tab =
    step &&
    { Submit: { current: 1 }, Audited: { forceCurrent: true }, Rejected: { forceCurrent: true } }[step]
  if (tab && transferId) storage.set('openMoreId', transferId)
  return linkTo(
    'pages/team/transfer/transfer-request',
    tab && { ...tab, transferId: transferId || undefined },
  )
}

const backHospital: Target = ({ msgExtData, pushLinkUrl }) =>
  linkToUntrusted(pushLinkUrl && withQuery(pushLinkUrl, { teamId: msgExtData?.teamId }))

/** The address of a shared plan: the team's own copy if it has made one, else a new plan from the shared one. */
const sharedPlan: Target = async ({ msgExtData: { planId, teamId, teamName } = {} }) => {
  if (!planId || !teamId) return undefined
  const reply = await request('/management-plan/get-plan', { id: planId, teamId })
  if (!reply.success) return undefined
  const plan = reply.data?.id ? { id: reply.data.id } : { templateId: planId }
  return linkTo('pages/management-plan/edit', { ...plan, teamId, teamName: teamName || undefined })
}

const inquiryReminder: Target = async ({ id, messageType, msgExtData: { type = '', tradeId } = {} }) => {
  if (!(await write('/message/read', { messageType, messageId: id })).success) return undefined
  const addresses: Record<string, string> = {
    FollowUpPackage: linkTo('pages/order/follow-detail', { id: tradeId, type: 'Followup' }),
    1: bankCardLink(useStore().userInfo?.userReception),
    2: linkTo('pages/order/detail', { id: tradeId }),
    3: linkTo('pages/user/onlineReceive', { current: ORDER_KIND.mdt }),
  }
  return addresses[type]
}

const TARGETS: Partial<Record<string, Target>> = {
  Certification: certification,
  PhysicianAudited: businessCard,
  PhysicianFiling: teamList,
  TeamPatientTransfer: transferRequest,
  BackHospital: backHospital,
  SharePlan: sharedPlan,
  MdtSystem: inquiryReminder,
  SummaryWeekly: ({ pushLinkUrl }) => linkToUntrusted(pushLinkUrl),
  SystemPhysician: ({ h5LinkUrl, pushLinkUrl }) => linkToUntrusted(h5LinkUrl || pushLinkUrl),
  Transfer: ({ msgExtData: { imChatRoom } = {}, targetId }) =>
    linkTo('pages/inquiry/index', {
      team_id: imChatRoom?.teamId,
      patient_id: imChatRoom?.patientId,
      lastId: targetId,
    }),
}

/** The address that a system message leads to, by the message's own kind. */
export const addressOf = (message: SystemMessage): Address => TARGETS[message.messageType]?.(message)

/**
 * The address of the page for one research message. The page reads the message from the storage, where this puts it.
 */
export function researchNewsAddress({ msgExtData, createTime = '' }: SystemMessage) {
  storage.set('researchNews', { ...msgExtData, createTime })
  return linkTo('pages/home/research-news')
}
