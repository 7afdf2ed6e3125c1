import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import { request, type RequestOptions, write } from '@/common/server/httpClient'
import type { PatientGroup } from './api'

/** Adds a group or a tag. A team has each name once. */
export const addGroup = (model: Omit<PatientGroup, 'id'>, options?: RequestOptions) =>
  create(
    '/team/patient/group/add',
    { model },
    {
      searchOf: ({ name }) => name,
      async rows(name) {
        const { type, teamId } = model
        const query = { type, teamId, name }
        return rowsOf(await request('/team/patient/group/list', { page: 1, size: 9999, query }))
      },
      isSame: (row, { name }) => row.name === name,
      update: (id) => write('/team/patient/group/update', { model: { ...model, id } }, options),
      textOf: ({ name }) => name,
    },
    options,
  )
