import type { Call, Create } from '@/common/server/endpoints'
import type { PatientProfile } from '@/features/patients/api'
import type { Draft } from './mentions'

/** An account with which the patient or a relative writes in the chat. */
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

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/user/list': Call<{ patientId?: string }, { list?: PatientUser[] }>
    /**
     * A phone number for calling the patient without showing the doctor's own. The request can be repeated: it only
     * gives another number.
     */
    '/patient/temp-phone-get': Call<PrivateCall, { tempPhoneNo?: string }>
    '/ae-report/add': Create<{ model: { patientId?: string; teamId: string } }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The text of the draft in the chat of a patient and a team. */
    [draft: `im-${string}`]: string
    /**
     * The rest of a chat's draft, such as its mentions and its quote. Stored and removed together with the draft's
     * text.
     */
    [about: `about-im-${string}`]: Omit<Draft, 'text'>
  }
}
