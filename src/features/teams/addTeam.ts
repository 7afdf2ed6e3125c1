import { rowsOf } from '@/common/lists'
import { create } from '@/common/server/create'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { Team } from '@/common/team'
import type { TeamModel } from './api'

const LOADING = { showLoading: true }

/** How `create` checks, after a call without an answer, whether the new team is in the doctor's list of teams. */
export const arrivalCheckOf = (model: TeamModel) => ({
  async rows() {
    const query = { teamFromType: 'create', showAll: true, filterEnable: false } as const
    return rowsOf(await request('/team/list', { page: 1, size: 100, query }, { showError: false }))
  },
  isSame: (row: Team, { teamType, teamName }: TeamModel) =>
    row.teamType === teamType && row.teamName === teamName,
  update: (id: string) => write('/team/update', { model: { ...model, id } }, LOADING),
})

/** Creates a team. The reply contains the team. */
export const addTeam = (model: TeamModel) => create('/team/add', { model }, arrivalCheckOf(model), LOADING)
