import type { PagedCall } from '@/common/endpoints'
import type { Physician, UserRole } from '@/common/user'

/** A doctor as the search finds them. `id` is the doctor record's, not the user's. */
export interface FoundDoctor extends Physician {
  id: string
  userId: string
  user?: { headPic?: string }
  /** Takes online inquiries. */
  serviceStatus?: boolean
}

export interface DoctorQuery {
  keyword?: string
  role?: UserRole
  status?: 'Enable'
  auditStatus?: 'Audited'
  teamId?: string
  notContainSelf?: boolean
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/physician/list': PagedCall<DoctorQuery, FoundDoctor>
  }
}
