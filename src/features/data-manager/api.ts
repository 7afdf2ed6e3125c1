import type { Call } from '@/common/endpoints'
import type { Sex } from '@/features/patients/api'

/** Only what was filled in is sent; the server does the checking. */
export interface NewPatient {
  name?: string
  idCardType?: 'IdCard' | 'Passport' | 'HospitalNumber'
  idCard?: string
  sex?: Sex
  /** "YYYY-MM-DD 00:00:00" */
  birthday?: string
  phoneNo?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/team/addPatient': Call<NewPatient & { teamId?: string }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The pages of a patient's paper record that are not saved yet, and those that the server found blurred. */
    [rawRecord: `raw-record-${string}`]: { pictures: string[]; flawed: string[] }
  }
}
