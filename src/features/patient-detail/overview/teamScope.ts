/** The teams that a setting is applied to, beside the current one, which always counts. */
export interface TickedTeams {
  /** Whether all teams are ticked except those in `ids`, loaded or not. Otherwise only those in `ids` are. */
  isAll: boolean
  ids: string[]
}

export const isChosen = ({ isAll, ids }: TickedTeams, id: string) => isAll !== ids.includes(id)

export const chosenCount = ({ isAll, ids }: TickedTeams, total: number) =>
  isAll ? total - ids.length : ids.length + 1

/** The ids of teams that the server takes as `teamIds`: with `isAll` those left out, otherwise those ticked. */
export const scopeIds = (scope: TickedTeams, listed: string[], currentTeamId: string) =>
  scope.isAll ? scope.ids : [...listed.filter((id) => isChosen(scope, id)), currentTeamId]
