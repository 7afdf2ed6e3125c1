import type { FollowStatus, InquiryStatus, MdtStatus } from './api'

/** How far an order of any kind has come. It decides the icon and colour of the order. */
export type Stage = 'awaiting' | 'queued' | 'serving' | 'completed' | 'cancelled'

export const STAGE_COLORS: Record<Stage, string> = {
  awaiting: 'var(--color-warning)',
  queued: 'var(--color-purple)',
  serving: 'var(--color-success)',
  completed: '#35800a',
  cancelled: 'var(--color-text-muted)',
}

type Status = InquiryStatus | MdtStatus | FollowStatus

const STAGES: Partial<Record<Status, Stage>> = {
  Init: 'awaiting',
  ToBeServered: 'awaiting',
  ToBeServeredShowButton: 'awaiting',
  WaitService: 'queued',
  Confirm: 'serving',
  InServer: 'serving',
  WaitFillInReport: 'serving',
  DoctorComplete: 'completed',
  Completed: 'completed',
  CompletedAndCustomCancelled: 'cancelled',
  CustomCancelled: 'cancelled',
  Cancel: 'cancelled',
}

export const stageOf = (status?: Status) => status && STAGES[status]

export const isCancelled = (status?: Status) => stageOf(status) === 'cancelled'

/** Whether an order was completed, even if it was cancelled afterwards. */
export const wasCompleted = (status?: Status) =>
  status === 'Completed' || status === 'CompletedAndCustomCancelled'

const ENDED = ['DoctorComplete', 'Cancel', 'AutoCancel', 'InquiryEnd']

/** The inquiry, unless it has ended. */
export const unlessEnded = <Inquiry extends { status?: string }>(inquiry?: Inquiry) =>
  inquiry && !ENDED.includes(inquiry.status ?? '') ? inquiry : undefined

/** Whether nothing more can be written in the inquiry's chat. */
export const isClosed = (inquiry?: { status?: string }) =>
  inquiry?.status === 'DoctorComplete' || inquiry?.status === 'Cancel'
