import type { Call } from '@/common/endpoints'
import type { PatientProfile } from '@/features/patients/api'

/** One of the accounts that write for a patient. */
export interface PatientUser {
  id: string
  encryptPhoneNo?: string
  curPatient?: PatientProfile & { phoneNoCipher?: string }
}

export type CallUserType = 'Emergency' | 'BindUser' | 'Patient'

interface PrivateCall {
  callUserType: CallUserType
  patientUserId: string
  chatroomId?: string
  teamId: string
  patientId?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/patient/user/list': Call<{ patientId?: string }, { list?: PatientUser[] }>
    /** A number that puts the doctor through without showing the own one. */
    '/patient/temp-phone-get': Call<PrivateCall, { tempPhoneNo?: string }>
    '/ae-report/add': Call<{ model: { patientId?: string; teamId: string } }>
  }
}

/** A typed text that was sent and that the server is not known to have. It goes out again under its code. */
export interface SentText {
  text: string
  messageCode: string
  /** The message that it quotes. */
  replyId?: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The unsent text of the chat of a patient and a team. */
    [draft: `im-${string}`]: string
    /** What of that text was sent already, oldest first. */
    [sent: `sent-im-${string}`]: SentText[]
  }
}
