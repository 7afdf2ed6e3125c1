import type { Create } from '@/common/server/endpoints'
import type { Sex } from '@/features/patients/api'

/**
 * A new patient as the data manager has entered them. Only what was filled in is sent; the server does the checking.
 */
export interface EnteredPatient {
  name?: string
  idCardType?: 'IdCard' | 'Passport' | 'HospitalNumber'
  idCard?: string
  sex?: Sex
  /** The date of birth as "YYYY-MM-DD 00:00:00". */
  birthday?: string
  phoneNo?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/addPatient': Create<EnteredPatient & { teamId?: string }>
  }
}
