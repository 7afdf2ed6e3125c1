import type { Physician } from '@/common/user'
import type { Tone } from '@/components/tone'

interface Certification {
  text: string
  tone: Tone
  /** The text at the top of the page in place of the name. */
  headline?: string
}

const BY_TAG = {
  UnAudited: { text: '去认证', tone: 'primary', headline: '当前账号未认证' },
  Wait: { text: '审核中', tone: 'warning', headline: '认证信息审核中' },
  Refused: { text: '审核失败', tone: 'danger', headline: '认证信息未通过审核' },
  Approval: { text: '已认证', tone: 'success' },
} satisfies Record<string, Certification>

/** How far a doctor's certification has come, in the words of the "my" pages. */
export function certificationOf(physician?: Physician): Certification {
  const state: Certification =
    BY_TAG[physician?.isAudited ? 'Approval' : physician?.tempStatus || 'UnAudited']
  return physician?.recordStatus === 'Complete' ? { ...state, text: '已备案', tone: 'success' } : state
}

/**
 * The text about a submitted certification that is under review or was refused. A doctor who is certified already sees
 * it, too.
 */
export function reviewText({ tempStatus, tempAuditRemark = '' }: Physician = {}) {
  if (tempStatus === 'Wait') return '您提交的资料正在审核，请耐心等待～'
  return tempStatus === 'Refused' ? `抱歉，您提交的资料未通过审核。原因：${tempAuditRemark}` : undefined
}
