import { getUserStatus, type Physician } from '@/common/user'
import {
  FOR_DOCTORS as ONLY_DOCTORS,
  awaitsFirstApproval,
} from '@/features/doctors/certification/certificationState'
import { ORDER_KIND } from '@/features/orders/routing'
import { linkTo } from '@/urls/links'

/**
 * The entries that a doctor may not be able to open yet: personal inquiry, follow-up package, MDT inquiry, team
 * management, and an entry that needs no team.
 */
export type MenuCode = 'grwz' | 'follow' | 'mdt' | 'tdgl' | 'bltl'

/** A notice that says why the doctor can't open an entry yet. Without `confirm` it has no button that leads on. */
export interface GateNotice {
  text: string
  confirm?: { name: string; address: string }
}

/** What happens instead of opening an entry: another screen opens, a notice shows, or the tip to get filed. */
interface Verdict {
  address?: string
  notice?: GateNotice
  filing?: 'grwz' | 'mdt'
}

const WAITING: GateNotice = { text: '认证信息审核中，请耐心等待' }
const REFUSED: GateNotice = {
  text: '您的认证信息已驳回，要重新提交认证信息吗？',
  confirm: { name: '确定', address: linkTo('pages/user/userInfo', { from: 'Submit' }) },
}
/** The notice to a nurse after a tap on an entry that only doctors can open. */
export const ONLY_FOR_DOCTORS: GateNotice = { text: ONLY_DOCTORS }
/** The notice to a nurse who is in no team. */
export const NURSE_WITHOUT_TEAM: GateNotice = { text: '您暂未加入任何团队，可联系领衔医生邀您加入' }
/** The notice to a doctor who has no team. */
export const NO_TEAM: GateNotice = {
  text: '您还没有团队，创建后即可添加患者',
  confirm: { name: '立即创建', address: linkTo('pages/team/add') },
}
const NO_CLINIC: GateNotice = {
  text: '尚未开通个人问诊，请点击开通',
  confirm: {
    name: '立即开通',
    address: linkTo('pages/user/onlineReceive', { current: ORDER_KIND.personal }),
  },
}

/** Whether the certification is missing, under review or refused. */
export const lacksCertification = (physician?: Physician) =>
  getUserStatus(physician) || awaitsFirstApproval(physician)

/** The notice to a doctor whose first certification is under review or was refused. */
export function reviewNotice(physician?: Physician) {
  if (!awaitsFirstApproval(physician)) return undefined
  return physician?.tempStatus === 'Wait' ? WAITING : REFUSED
}

/** The notice that the home page shows once, without a tap, to a doctor who is not certified. */
export function certificationNotice(
  physician: Physician | undefined,
  meetingCount = 0,
): GateNotice | undefined {
  if (!getUserStatus(physician)) return reviewNotice(physician)
  return {
    text:
      meetingCount > 0
        ? `您有${meetingCount}个病例讨论会议日程，请完成身份认证后参会`
        : '您还未提交认证信息，去认证？',
    confirm: { name: '确定', address: linkTo('pages/user/identified') },
  }
}

/** What happens after a tap on an entry that the doctor can't open yet. */
export function gateVerdict(physician: Physician, hasTeam: boolean, code?: MenuCode): Verdict {
  if (getUserStatus(physician)) return { address: linkTo('pages/user/identified') }

  const isNurse = physician.role === 'Nurse'
  const needsFiling = code === 'grwz' || code === 'mdt'
  if (isNurse && (needsFiling || code === 'follow')) return { notice: ONLY_FOR_DOCTORS }
  if (needsFiling && physician.isAudited && !physician.isRecorded) return { filing: code }

  const review = reviewNotice(physician)
  if (review && code !== 'tdgl') return { notice: review }
  if (hasTeam || code === 'bltl') return {}
  if (review === REFUSED) return { notice: REFUSED }
  if (isNurse) return { notice: NURSE_WITHOUT_TEAM }
  return { notice: code === 'grwz' ? NO_CLINIC : NO_TEAM }
}
