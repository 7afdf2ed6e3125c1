import type { Call } from '@/common/server/endpoints'

type ServiceCount =
  | 'transferAcceptCount'
  | 'patientCount'
  | 'imCommunicateCount'
  | 'imQuestionnaireCount'
  | 'managementPlanPatientCount'

/**
 * What a doctor has done in the app, for the report at the end of the year. Each service count comes twice: of all
 * time, and of this year.
 */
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
  /** The time of day at which the doctor signed in most, in words. */
  startTimeRange?: string
  earliestOpen?: string
  latestOpen?: string
  projectJoinCount?: number
  projectCaseCount?: number
  /** The title with which the report honours the doctor, such as "探星者". */
  serveTitle?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/physicianAnnualReport/extract': Call<{ userId?: string }, { data?: PhysicianAnnualReport }>
  }
}
