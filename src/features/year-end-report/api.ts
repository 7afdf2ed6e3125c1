import type { Call } from '@/common/server/endpoints'

type ServiceCount =
  | 'transferAcceptCount'
  | 'patientCount'
  | 'imCommunicateCount'
  | 'imQuestionnaireCount'
  | 'managementPlanPatientCount'

/** Each service count comes twice: of all time, and of this year. */
export interface PhysicianAnnualReport extends Partial<
  Record<ServiceCount | `${ServiceCount}Annual`, number>
> {
  userId?: string
  isTest?: boolean
  careSiteName?: string
  name?: string
  positionName?: string
  daysJoin?: number
  registerTime?: string
  teamCount?: number
  teamDocCount?: number
  visitTimes?: number
  /** The time of day of most sign-ins, in words. */
  startTimeRange?: string
  earliestOpen?: string
  latestOpen?: string
  projectJoinCount?: number
  projectCaseCount?: number
  /** The title of the year. */
  serveTitle?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/physicianAnnualReport/extract': Call<{ userId?: string }, { data?: PhysicianAnnualReport }>
  }
}
