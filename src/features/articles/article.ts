import { nowText } from '@/common/dates'
import { storage } from '@/common/storage'
import type { ArticleCategory, PickedArticle, Product, ProductQuery } from './api'

const VIDEO_SEPARATOR = '{-}'

/** The entry of the category filter for articles without a category. */
export const NO_CATEGORY: ArticleCategory = { id: 'noCategoryStr', name: '未分类' }

export const categoryLabel = ({ parentName, name }: ArticleCategory) =>
  parentName ? `${parentName}/${name}` : name

/** The query fields for the chosen categories. */
export function categoryFilter(ids: string[]): Pick<ProductQuery, 'categoryIds' | 'noCategoryStr'> {
  if (!ids.length) return {}
  const categoryIds = ids.filter((id) => id !== NO_CATEGORY.id)
  return categoryIds.length < ids.length ? { categoryIds, noCategoryStr: 'true' } : { categoryIds }
}

export const videosOf = ({ videoUrl = '' }: Pick<Product, 'videoUrl'>) =>
  videoUrl.split(VIDEO_SEPARATOR).filter(Boolean)

export const joinVideos = (videos: string[]) => videos.join(VIDEO_SEPARATOR)

/** Makes a team's own copy of a public article. Whether it is offered to the library is for the team to say. */
export function teamCopyOf({ id, ...article }: Product, teamId: string): Omit<Product, 'id'> {
  return {
    ...article,
    categoryIds: undefined,
    refId: id,
    productType: 'PrivyPatientEducation',
    publishTime: nowText(),
    teamId,
    isFavorite: true,
    sharePublic: false,
    shareStatus: undefined,
  }
}

/** Changes the stored lists of ticked and of confirmed articles. */
function changePicks(change: (entry: PickedArticle) => PickedArticle | []) {
  for (const key of ['patientEducation', 'patientEducation_mass'] as const)
    storage.set(key, storage.get(key)?.flatMap(change))
}

/** Removes deleted articles from the ticked ones and from the confirmed choice. */
export const unpick = (isGone: (entry: PickedArticle) => boolean) =>
  changePicks((entry) => (isGone(entry) ? [] : entry))

/** Gives a renamed article its new title in the stored lists of ticked and of confirmed articles. */
export const retitlePick = (id: string, title: string) =>
  changePicks((entry) => (entry.id === id ? { ...entry, title } : entry))

/** The content of an HTML text. Parsed like this, it runs no script and loads nothing. */
const parsed = (markup = '') => new DOMParser().parseFromString(markup, 'text/html').body

export const textOf = (markup?: string) => parsed(markup).textContent.trim()

export const isBlankBody = (markup: string) =>
  !textOf(markup) && !parsed(markup).querySelector('img, hr, video')
