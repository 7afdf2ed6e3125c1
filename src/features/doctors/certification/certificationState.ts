import type { Physician } from '@/common/user'

/**
 * What the user can do with the certification form: fill it in, unlock it, nothing, revoke it, or revoke and unlock it.
 */
export type FormState = 'submit' | 'edit' | 'look' | 'revoke' | 'revoke_edit'

const STATE_OF_SUBMISSION = {
  Approval: 'edit',
  Wait: 'revoke',
  Refused: 'revoke_edit',
} satisfies Record<NonNullable<Physician['tempStatus']>, FormState>

/** Whether the latest certification that the user submitted waits for its review or was refused. */
export const hasOpenSubmission = (record?: Physician) =>
  record?.tempStatus === 'Wait' || record?.tempStatus === 'Refused'

/** Whether no certification was ever approved, and the submitted one waits or was refused. */
export const awaitsFirstApproval = (record?: Physician) => !record?.isAudited && hasOpenSubmission(record)

/**
 * What the user can do with the certification form for this record; undefined for an approved record without a
 * submission.
 */
export function formState(record: Physician, from: string): FormState | undefined {
  if (!record.tempStatus) return record.isAudited ? undefined : 'submit'
  // The approved certification is locked for as long as a change to it is under review.
  if (record.isAudited && record.tempStatus === 'Wait' && from === 'My') return 'look'
  return STATE_OF_SUBMISSION[record.tempStatus]
}

/** How far a certified doctor has come with the hospital's filing, without which nobody receives patients. */
export type Filing = 'filed' | 'waiting' | 'refused' | 'unfiled'

export function filingOf({ isRecorded, tempStatus }: Physician = {}): Filing {
  if (isRecorded) return 'filed'
  if (tempStatus === 'Wait') return 'waiting'
  return tempStatus === 'Refused' ? 'refused' : 'unfiled'
}

/** The notice that only doctors can receive patients and orders. */
export const FOR_DOCTORS = '接诊和订单仅对医生开放'

/** Whether the user may receive patients. A nurse may only if the hospital has filed them. */
export const mayReceive = ({ role, isRecorded }: Physician = {}) => role !== 'Nurse' || !!isRecorded

/**
 * Whether the banner about the review shows. It is about the latest submission, so not above the approved
 * certification.
 */
export const showsReviewBanner = (record: Physician, from: string) =>
  hasOpenSubmission(record) && (from === 'Submit' || !record.isAudited)
