import type { Physician } from '@/common/user'

/** What the form offers: filling in, unlocking, nothing, revoking, or revoking and unlocking. */
export type FormState = 'submit' | 'edit' | 'look' | 'revoke' | 'revoke_edit'

const STATE_OF_SUBMISSION = {
  Approval: 'edit',
  Wait: 'revoke',
  Refused: 'revoke_edit',
} satisfies Record<NonNullable<Physician['tempStatus']>, FormState>

/** The latest submission waits for its review or was refused. */
export const hasOpenSubmission = (record?: Physician) =>
  record?.tempStatus === 'Wait' || record?.tempStatus === 'Refused'

/** No certification was ever approved, and the submitted one waits or was refused. */
export const awaitsFirstApproval = (record?: Physician) => !record?.isAudited && hasOpenSubmission(record)

/** The form's state for a loaded record; none for an audited record that knows of no submission. */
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

export const FOR_DOCTORS = '接诊和订单仅对医生开放'

/** Patients are received by doctors. Only a nurse whom the hospital has filed takes part. */
export const mayReceive = ({ role, isRecorded }: Physician = {}) => role !== 'Nurse' || !!isRecorded

/**
 * Whether the banner about the review shows. It is about the latest submission, so not above the approved
 * certification.
 */
export const showsReviewBanner = (record: Physician, from: string) =>
  hasOpenSubmission(record) && (from === 'Submit' || !record.isAudited)
