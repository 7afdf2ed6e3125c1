import type { CategoryQuery } from '@/common/categories'
import { TEAM } from './seed/teams'
import { matches, refuse, serve, type Context } from './serve'
import { newId, table } from './world'

const TOPICS = ['用药指导', '不良反应', '营养饮食', '术后康复', '复查随访', '心理支持']

/** The tags of articles and reply templates. `ownerId` is a team or, for personal ones, a user. */
export const teachingTagsIn = table(() =>
  [TEAM.main, TEAM.paid, 'doctor'].flatMap((ownerId) =>
    TOPICS.map((name, index) => ({ id: `topic-${index + 1}-of-${ownerId}`, name, ownerId })),
  ),
)

/** Whether an article or template has one of the query's tags or, with `noCategoryStr`, none at all. */
export function isFiledUnder(
  { categoryIds = [], noCategoryStr }: { categoryIds?: string[]; noCategoryStr?: unknown },
  { categoryIds: own = [] }: { categoryIds?: string[] },
) {
  const wanted = categoryIds.filter(Boolean)
  if (!wanted.length && !noCategoryStr) return true
  return own.length ? own.some((id) => wanted.includes(id)) : !!noCategoryStr
}

const ownerOf = ({ categoryType, teamId }: CategoryQuery, { user }: Context) =>
  categoryType === 'PersonalPatientEducation' ? user.id : teamId

const tagsOf = (query: CategoryQuery, context: Context) =>
  teachingTagsIn(context.world)
    .filter((tag) => tag.ownerId === ownerOf(query, context) && matches(query.name, tag.name))
    .map(({ id, name }) => ({ id, name }))

export const teachingTags = serve(
  {
    '/category/add': ({ model }, context) => {
      if (tagsOf(model, context).some((tag) => tag.name === model.name)) refuse(-400, '名称已存在')
      const data = { id: newId(context.world, 'topic'), name: model.name }
      teachingTagsIn(context.world).push({
        ...data,
        ownerId: ownerOf(model, context) || refuse(-400, '请先选择团队'),
      })
      return { data }
    },
  },
  { categories: { PrivyPatientEducation: tagsOf, PersonalPatientEducation: tagsOf } },
)
