import type { PageQuery } from '@/common/server/endpoints'
import type { ArticleCategory, Product, ProductQuery } from '@/features/articles/api'
import type { Pin } from '@/features/patients/groups-and-tags/api'
import { escapeHtml, htmlPage } from './engine/html'
import { isFavorite } from './favorites'
import { NO_TEAM, requireMember } from './rights'
import { sorted } from './rows'
import { articlesIn, LIBRARY_TOPICS } from './seed/articles'
import { timeText } from './seed/dates'
import { COLUMNS, NEWS } from './seed/news'
import { memberOf } from './seed/teams'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { isFiledUnder, teachingTagsIn } from './teachingTags'
import { newId, removeRows, table, type World } from './world'

const pinsIn = table((): Pin[] => [])

export function pinArticle(world: World, pin: Pin, pinned: boolean) {
  requireRow(articlesIn(world), pin.dataId)
  removeRows(pinsIn(world), ({ teamId, dataId }) => teamId === pin.teamId && dataId === pin.dataId)
  if (pinned) pinsIn(world).push(pin)
  return {}
}

const LIBRARY_CATEGORIES = LIBRARY_TOPICS.flatMap(({ name, children = [] }) =>
  children.map((child): ArticleCategory => ({ ...child, parentName: name })),
)

function view({ world, user }: Context, article: Product): Product {
  const categories = [...teachingTagsIn(world).map(({ id, name }) => ({ id, name })), ...LIBRARY_CATEGORIES]
  return {
    ...article,
    formType: 'PatientEducation',
    categoryList: categories.filter(({ id }) => article.categoryIds?.includes(id)),
    // Whether any of the doctor's teams has pinned the article: the library's list names no team.
    isSticky: pinsIn(world).some(
      ({ dataId, teamId }) => dataId === article.id && memberOf(world, teamId, user.id),
    ),
  }
}

function list(body: PageQuery<ProductQuery>, context: Context) {
  const query = body.query ?? refuse(-400, '缺少查询条件')
  const rows = articlesIn(context.world)
    .filter((article) => article.productType === query.productType && article.status === 'Enable')
    .filter((article) => article.teamId === query.teamId && isFiledUnder(query, article))
    .filter((article) => matches(query.title, article.title))
    .map((article) => view(context, article))
  const keys = [
    'isSticky',
    'enableTop',
    'sort',
    'updateTime',
    'viewCount',
    'collectCount',
    'likeCount',
  ] as const
  const readers = Object.fromEntries(keys.map((key) => [key, (row: Product) => row[key]]))
  return paged(body, sorted(rows, { isSticky: 'DESC', ...body.sort }, readers))
}

function editable(context: Context, id: string) {
  const article = requireRow(articlesIn(context.world), id)
  requireMember(context, article.teamId, NO_TEAM)
  return article
}

const isCopyOf = (refId: string | undefined, teamId: string | undefined) => (article: Product) =>
  !!refId && article.refId === refId && article.teamId === teamId

export const articles = serve(
  {
    '/article/list': list,
    '/article/add': ({ model }, context) => {
      const { world } = context
      requireMember(context, model.teamId, NO_TEAM)
      if (articlesIn(world).some(isCopyOf(model.refId, model.teamId))) refuse(-400, '该患教已收录')
      const id = newId(world, 'article')
      articlesIn(world).unshift({ ...model, id, rowId: `row-of-${id}`, createTime: timeText(), viewCount: 0 })
      return {}
    },
    '/article/update': ({ model }, context) => {
      Object.assign(editable(context, model.id), model, { updateTime: timeText() })
      return {}
    },
    '/article/delete': ({ id }, context) => {
      const article = editable(context, id)
      removeRows(articlesIn(context.world), (other) => other === article)
      return {}
    },
    '/product/list': list,
    '/product/get': ({ id, teamId, notUpdateView }, context) => {
      if (id === NEWS.needsUpdate) refuse(-200, '当前版本不支持查看此内容')
      const all = articlesIn(context.world)
      const article = all.find((other) => other.id === id && other.status === 'Enable')
      if (!article) return {}
      if (!notUpdateView) article.viewCount = (article.viewCount ?? 0) + 1
      return {
        data: {
          ...view(context, article),
          isFavorite: all.some(isCopyOf(id, teamId)),
          isCollect: isFavorite(context, { targetId: id, handleType: 'Collect' }),
          isLike: isFavorite(context, { targetId: id, handleType: 'Like' }),
        },
      }
    },
    '/product/getH5': ({ id }, { world }) => ({
      data: `${world.origin}/view/article.html?id=${requireRow(articlesIn(world), id).id}`,
    }),
    '/product/deleteByRef': ({ model: { teamId, refId } }, context) => {
      requireMember(context, teamId, NO_TEAM)
      removeRows(articlesIn(context.world), isCopyOf(refId, teamId))
      return {}
    },
  },
  {
    categories: { PatientEducation: () => LIBRARY_TOPICS, DoctorArticle: () => COLUMNS },
    pages: {
      // The public web page of an article. Team articles have none, since their markup is not trusted here.
      '/view/article.html': ({ id }, world) => {
        const { title = '文章不存在', content = '' } =
          articlesIn(world).find((row) => row.id === id && !row.teamId) ?? {}
        return htmlPage(title, `<style>img{max-width:100%}</style><h1>${escapeHtml(title)}</h1>${content}`)
      },
    },
  },
)
