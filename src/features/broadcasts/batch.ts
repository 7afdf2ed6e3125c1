import { idsOf } from '@/common/lists'
import type { ResponseEnvelope } from '@/common/server/endpoints'
import { isBlank, type Answer } from '@/features/answers/answer'
import type { PickedArticle } from '@/features/articles/api'
import type { TeamPatient } from '@/features/patients/api'
import { logger } from '@/platform/logger'
import type { Fault } from '@/runtime/fault'
import { linkTo } from '@/urls/links'
import type { BatchMessage } from './api'

/** A message to many patients. Its kind decides whether `answer` or `picks` is sent. */
export interface BatchDraft {
  answer: Answer
  /** The chosen articles, scales or questionnaires. */
  picks: PickedArticle[]
  /** The patients who get the message, all of one team. */
  recipients: TeamPatient[]
  saveToTemplate: boolean
}

/** A kind of message to many patients, such as a text, a recording or articles. */
export interface BatchKind {
  name: string
  /** The analytics event for every reply to a send. */
  event: string
  /**
   * The list from which the content is chosen, if it is not written. The list stores its ticks under `key`, and the
   * confirmed choice under `key_mass`.
   */
  picker?: { key: 'patientEducation' | 'scale' | 'questionnaire'; address: string; unit: string }
  /** The message to a doctor who has nothing to send. */
  blank: string
  message(draft: Pick<BatchDraft, 'answer' | 'picks'>): BatchMessage
}

const formList = (targetType: string) =>
  linkTo('pages/management-plan/scale-list', { targetType, pageType: 'batch' })

const forms =
  (msgType: BatchMessage['msgType']): BatchKind['message'] =>
  ({ picks }) => ({ msgType, messageContent: {}, msgExtData: { targetIds: idsOf(picks) } })

export const BATCH_KINDS = {
  Text: {
    name: '图文',
    event: 'doc_messaging_imagetext_send',
    blank: '请输入发送内容',
    message: ({ answer }) => ({
      msgType: 'Text',
      messageContent: answer.content,
      msgExtData: { pictureUrl: answer.picList },
    }),
  },
  Voice: {
    name: '语音',
    event: 'doc_messaging_voice_template_send',
    blank: '消息内容不能为空',
    message: ({ answer }) => ({
      msgType: 'Voice',
      messageContent: answer.voiceUrl,
      msgExtData: { voiceTime: answer.voiceTime },
    }),
  },
  Patient: {
    name: '患教',
    event: 'doc_messaging_PatientEducation_send',
    picker: {
      key: 'patientEducation',
      address: linkTo('pages/article/teaching-list', { pageType: 'batch' }),
      unit: '篇',
    },
    blank: '请选择患教',
    message: ({ picks }) => ({ msgType: 'PatientEducation', msgExtData: { patientEduIds: idsOf(picks) } }),
  },
  Scale: {
    name: '量表',
    event: 'doc_messaging_scale_send',
    picker: { key: 'scale', address: formList('Scale'), unit: '个' },
    blank: '请选择量表',
    message: forms('CommonScale'),
  },
  Questionnaire: {
    name: '问卷',
    event: 'doc_messaging_questionnaire_send',
    picker: { key: 'questionnaire', address: formList('Questionnaire'), unit: '个' },
    blank: '请选择问卷',
    message: forms('Questionnaire'),
  },
} satisfies Record<string, BatchKind>

export type BatchType = keyof typeof BATCH_KINDS

export const batchTypeOf = (name = '') => (Object.hasOwn(BATCH_KINDS, name) ? (name as BatchType) : 'Text')

const MAX_PICKS = 10

export function batchFault(
  { name, picker, blank }: BatchKind,
  { answer, picks, recipients }: BatchDraft,
): Fault | undefined {
  const field = 'content'
  if (picker ? !picks.length : isBlank(answer)) return { field, text: blank }
  if (picker && picks.length > MAX_PICKS)
    return { field, text: `一次最多发送${MAX_PICKS}${picker.unit}${name}` }
  return recipients.length ? undefined : { field: 'recipients', text: '请选择患者' }
}

export function trackSend(event: string, { success, message, data }: ResponseEnvelope & { data?: unknown }) {
  logger.track(event, { success, message, data: success ? data : undefined })
}
