import type { ListFilter, PatientFilter } from '@/store/patientList'
import { linkTo } from '@/urls/links'
import type { TeamPatient, TeamPatientQuery } from './api'
import { ALL_STATUSES } from './status'

export const PATIENT_SORT = { status: 'ASC', auditTime: 'DESC' } as const

/** What a filter and a search text ask of `/team/patient/list`. A search also finds those who have left. */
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

/** What the patients tab asks of it. */
export const tabQuery = (filter: ListFilter): TeamPatientQuery => ({
  teamId: filter.teamId,
  ...filterQuery(filter, filter.keyWords),
  allTeam: !filter.teamId || null,
  isMeSupervisor: filter.supervised || null,
  planId: filter.planId,
})

/** Only the page of such a patient brings up plans by itself. */
export const isManaged = (row: TeamPatient) => row.status === 'Bind' && !row.patient?.isDeath

export const detailLink = (row: TeamPatient) =>
  linkTo('pages/patient/detail', {
    patientId: row.patientId,
    id: row.id,
    source: isManaged(row) ? 'patientList' : undefined,
    teamId: row.teamId,
  })
