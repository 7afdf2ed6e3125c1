import type { Call } from '@/common/server/endpoints'

export interface NamedCount {
  name?: string
  count?: number
}

export type Period = 'Day' | 'Week' | 'Month'

/** The team that a statistic is about, or all teams: exactly one of the two fields is set. */
export interface OneTeamOrAll {
  teamId: string | null
  allTeam: true | null
}

export interface ManagementQuery extends OneTeamOrAll {
  /** The period in which a patient must have come to count as new. */
  newPatientDateType: Period
  diseaseList: string[] | null
}

export interface ManagementStats {
  sexManCount?: number
  sexWomanCount?: number
  sexUnKnowCount?: number
  newPatientCount?: number
  oldPatientCount?: number
  diseaseCount?: NamedCount[]
}

export interface TagStats {
  treatmentList?: NamedCount[]
  stagesList?: NamedCount[]
  geneList?: NamedCount[]
  /** The pathology groups, each with its subtypes. */
  newPartingList?: { type?: string; count?: number; data?: NamedCount[] }[]
}

/** The patients whom a statistic is about. */
export interface Cohort {
  allTeam: true | null
  teamIds: string[]
  diseases: string[] | null
}

export interface ProPoint {
  /** The number of the week. */
  timeValue: number
  matchPatientCount?: number
  definitePatientTotalCount?: number
  matchTotalCount?: number
}

export interface ProStat {
  diagnosis?: string
  diagnosisTimeLine?: ProPoint[]
}

type DiseaseQuery = OneTeamOrAll & { diseases: string[] | null }

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/management-stats': Call<ManagementQuery, { managementStats?: ManagementStats }>
    '/patient/inquiry-stats': Call<ManagementQuery, { managementStats?: ManagementStats }>
    '/patient/management-tag-stats': Call<
      DiseaseQuery & { useNewVevaru: true },
      { managementTagStat?: TagStats }
    >
    '/patient/surgeryCount': Call<DiseaseQuery, { list?: NamedCount[] }>
    '/team/charts': Call<Cohort, { data?: { osImageBase64?: string; pfsImageBase64?: string } }>
    '/team/patient/pro-stat': Call<
      { model: Cohort & { diagnosisSize: number; timeLineSize: number; timeUnit: 'WEEK' } },
      { data?: { proStatModelList?: ProStat[] } }
    >
  }
}
