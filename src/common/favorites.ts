import type { PagedCall, Write } from './server/endpoints'

/** News articles count as "PatientEducation" here. */
export type FavoriteType = 'Scale' | 'Questionnaire' | 'PatientEducation'

/** Every favourite thing has these fields. The features that own the things add theirs. */
export interface FavoriteObject {
  id: string
  title?: string
}

export interface FavoriteTarget {
  targetType: FavoriteType
  targetId: string
  /** For forms, which are favourites within one team. */
  teamId?: string
  /** For articles. */
  handleType?: 'Collect' | 'Like'
}

export interface Favorite extends FavoriteTarget {
  id: string
  targetObject?: FavoriteObject
  /** Pinned. */
  configTop?: boolean
  createTime?: string
}

declare module './server/endpoints' {
  interface Endpoints {
    '/favorite/list': PagedCall<Omit<FavoriteTarget, 'targetId'> & { title?: string }, Favorite>
    /** Adds the favourite or like, or removes it if it is there. */
    '/favorite/target-id/update': Write<{ favoriteTargetModel: FavoriteTarget }>
    /** Pins or unpins. */
    '/favorite/update-top': Write<{ favoriteTargetModel: { id: string } }>
  }
}
