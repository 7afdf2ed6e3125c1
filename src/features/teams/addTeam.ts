import { create } from '@/common/create'
import { request } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import type { TeamModel } from './api'

const LOADING = { showLoading: true }

/** Makes a team. Its reply holds the team. */
export const addTeam = (model: TeamModel) =>
  create(
    '/team/add',
    { model },
    {
      async rows() {
        const query = { teamFromType: 'create', showAll: true, filterEnable: false } as const
        return rowsOf(await request('/team/list', { page: 1, size: 100, query }, { showError: false }))
      },
      isSame: (row, { teamType, teamName }) => row.teamType === teamType && row.teamName === teamName,
      update: (id) => request('/team/update', { model: { ...model, id } }, LOADING),
      textOf: ({ teamName = '' }) => teamName,
    },
    LOADING,
  )
