import type { PagedCall, Write } from './server/endpoints'

/** The kinds of favourites: two kinds of forms, and articles. News articles count as "PatientEducation" here. */
export type FavoriteType = 'Scale' | 'Questionnaire' | 'PatientEducation'

/**
 * The form or article that is a favourite, with the fields that all kinds have. The features that own the kinds add
 * theirs.
 */
export interface FavoriteObject {
  id: string
  title?: string
}

export interface FavoriteTarget {
  targetType: FavoriteType
  targetId: string
  /** The id of the team in which a form is a favourite. Articles have none. */
  teamId?: string
  /** Whether the doctor has saved an article or liked it. Forms have none. */
  handleType?: 'Collect' | 'Like'
}

export interface Favorite extends FavoriteTarget {
  id: string
  targetObject?: FavoriteObject
  /** Whether the favourite is pinned to the top of the list. */
  configTop?: boolean
  createTime?: string
}

declare module './server/endpoints' {
  interface Endpoints {
    '/favorite/list': PagedCall<Omit<FavoriteTarget, 'targetId'> & { title?: string }, Favorite>
    /** Adds a favourite or a like, or removes it if it is there. */
    '/favorite/target-id/update': Write<{ favoriteTargetModel: FavoriteTarget }>
    /** Pins a favourite to the top of the list, or unpins it. */
    '/favorite/update-top': Write<{ favoriteTargetModel: { id: string } }>
  }
}
