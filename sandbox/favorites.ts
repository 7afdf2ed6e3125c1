import type { Favorite, FavoriteTarget } from '@/common/favorites'
import { sorted } from './rows'
import { articlesIn } from './seed/articles'
import { daysAgo, timeText } from './seed/dates'
import { FORMS } from './seed/formCatalogue'
import { NEWS } from './seed/news'
import { TEAM } from './seed/teams'
import { requireRow, matches, paged, serve, type Context } from './serve'
import { newId, removeRows, table, type World } from './world'

type StoredFavorite = Favorite & { userId: string; configTopTime?: number }

const MORE_NEWS = Array.from({ length: 9 }, (_, index) => `news-${index + 11}`)

const SEEDS: FavoriteTarget[] = [
  ...['form-rash', 'form-diarrhoea', 'form-anxiety'].map((targetId) => ({
    targetType: 'Scale' as const,
    targetId,
    teamId: TEAM.main,
  })),
  { targetType: 'Questionnaire', targetId: 'form-medication', teamId: TEAM.main },
  ...[NEWS.landscapeVideo, NEWS.withdrawn, 'news-7', ...MORE_NEWS].map((targetId) => ({
    targetType: 'PatientEducation' as const,
    targetId,
    handleType: 'Collect' as const,
  })),
]

const favoritesIn = table((): StoredFavorite[] =>
  SEEDS.map((target, index) => ({
    ...target,
    id: `favorite-${index + 1}`,
    userId: 'doctor',
    createTime: timeText(daysAgo(index + 1)),
  })),
)

type Wanted = Omit<FavoriteTarget, 'targetType'>

const isOf = (userId: string, wanted: Wanted) => (favorite: StoredFavorite) =>
  favorite.userId === userId &&
  favorite.targetId === wanted.targetId &&
  favorite.teamId === wanted.teamId &&
  favorite.handleType === wanted.handleType

export const isFavorite = ({ world, user }: Context, wanted: Wanted) =>
  favoritesIn(world).some(isOf(user.id, wanted))

const targetOf = (world: World, { targetId }: FavoriteTarget) =>
  [...FORMS, ...articlesIn(world)].find(({ id }) => id === targetId)

export const favorites = serve({
  '/favorite/list': (body, { world, user }) => {
    const { targetType, teamId, handleType, title } = body.query ?? {}
    const rows = favoritesIn(world)
      .filter((row) => row.userId === user.id && row.targetType === targetType)
      .filter((row) => row.teamId === teamId && row.handleType === handleType)
      .map((row) => ({ ...row, targetObject: targetOf(world, row) as Favorite['targetObject'] }))
      .filter((row) => matches(title, row.targetObject?.title))
    return paged(
      body,
      sorted(rows, body.sort, {
        configTop: (row) => row.configTop,
        configTopTime: (row) => row.configTopTime,
        createTime: (row) => row.createTime,
      }),
    )
  },
  '/favorite/target-id/update': ({ favoriteTargetModel: target }, { world, user }) => {
    const isAdded = !removeRows(favoritesIn(world), isOf(user.id, target)).length
    if (isAdded) {
      favoritesIn(world).unshift({
        ...target,
        id: newId(world, 'favorite'),
        userId: user.id,
        createTime: timeText(),
      })
    }
    if (target.handleType) {
      const article = requireRow(articlesIn(world), target.targetId)
      const count = target.handleType === 'Like' ? 'likeCount' : 'collectCount'
      article[count] = Math.max(0, (article[count] ?? 0) + (isAdded ? 1 : -1))
    }
    return {}
  },
  '/favorite/update-top': ({ favoriteTargetModel: { id } }, { world }) => {
    const favorite = requireRow(favoritesIn(world), id)
    favorite.configTop = !favorite.configTop
    favorite.configTopTime = favorite.configTop ? Date.now() : undefined
    return {}
  },
})
