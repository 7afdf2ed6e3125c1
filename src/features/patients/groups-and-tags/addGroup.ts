import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import { request, type RequestOptions } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { GroupQuery, PatientGroup } from './api'

/** All groups and tags that match the query, however many; undefined if the request was refused. */
export const listGroups = async (query: GroupQuery) =>
  rowsOf(await request('/team/patient/group/list', { page: 1, size: 9999, query }))

/** Adds a group or a tag. A team has each name once. */
export const addGroup = (model: Omit<PatientGroup, 'id'>, options?: RequestOptions) =>
  create(
    '/team/patient/group/add',
    { model },
    {
      rows: ({ type, teamId, name }) => listGroups({ type, teamId, name }),
      isSame: (row, { name }) => row.name === name,
      update: (id) => write('/team/patient/group/update', { model: { ...model, id } }, options),
    },
    options,
  )
