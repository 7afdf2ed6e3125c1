import type { Create } from '@/common/server/endpoints'

export interface BatchMessage {
  msgType: 'Text' | 'Voice' | 'PatientEducation' | 'CommonScale' | 'Questionnaire'
  /** The text, or the recording's address. A message with forms has an empty object here, one with articles nothing. */
  messageContent?: string | Record<string, never>
  msgExtData: { pictureUrl?: string[]; voiceTime?: number; patientEduIds?: string[]; targetIds?: string[] }
}

export interface BatchSendRequest extends BatchMessage {
  imMessageBatchList: { teamId?: string; patientId: string }[]
  /**
   * Whether the server searches for the recipients itself. It never should, as it would find others than the doctor has
   * seen.
   */
  isCheckAll: false
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im-message/batch-send': Create<BatchSendRequest, { data?: unknown }>
    '/notice/send': Create<
      { model: { content: string; extData: { pictureUrl: string[] }; receiveTeamList: string[] } },
      { data?: unknown }
    >
  }
}
