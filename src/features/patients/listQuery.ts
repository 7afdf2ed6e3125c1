import type { ListFilter, PatientFilter } from '@/store/patientList'
import { linkTo } from '@/urls/links'
import type { TeamPatient, TeamPatientQuery } from './api'
import { ALL_STATUSES } from './status'

export const PATIENT_SORT = { status: 'ASC', auditTime: 'DESC' } as const

/**
 * The part of a `/team/patient/list` query that comes from a filter and a search text. A search also finds patients who
 * have left.
 */
export const filterQuery = (filter: PatientFilter, keyWords: string) =>
  ({
    patientGroupIds: [...filter.groupIds],
    patientTagIds: [...filter.tagIds],
    keyWords,
    tagGroups: filter.filters,
    isDeath: filter.isDeath ?? null,
    diseases: filter.diseases ?? [],
    statusList: keyWords ? ALL_STATUSES : filter.statusList,
    skipSource: filter.skipSource,
  }) satisfies TeamPatientQuery

/** The whole `/team/patient/list` query of the patients tab. */
export const tabQuery = (filter: ListFilter): TeamPatientQuery => ({
  teamId: filter.teamId,
  ...filterQuery(filter, filter.keyWords),
  allTeam: !filter.teamId || null,
  isMeSupervisor: filter.supervised || null,
  planId: filter.planId,
})

/** Whether the patient is alive and managed by the team. Only then the patient's page opens plans by itself. */
export const isManaged = (row: TeamPatient) => row.status === 'Bind' && !row.patient?.isDeath

export const detailLink = (row: TeamPatient) =>
  linkTo('pages/patient/detail', {
    patientId: row.patientId,
    id: row.id,
    source: isManaged(row) ? 'patientList' : undefined,
    teamId: row.teamId,
  })
