import type { Category } from '@/common/categories'
import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

/** The kinds of article: a team's own, one of the public library, or news for doctors. */
export type ProductType = 'PrivyPatientEducation' | 'PatientEducation' | 'DoctorArticle'

export interface ArticleCategory extends Category {
  parentName?: string
}

/** The activity button under an article. */
export interface ArticleExtContent {
  jumpSupport?: boolean
  activityEnd?: boolean
  validTitle?: string
  inValidTitle?: string
  /** The page that the button opens: a web address or an app route. */
  appPath?: string
}

/** An article of any kind. */
export interface Product {
  id: string
  rowId?: string
  productType?: ProductType
  formType?: string
  status?: 'Enable' | 'Disable'
  teamId?: string

  title?: string
  /** The article's text as HTML, as is `intro`. */
  content?: string
  intro?: string
  coverPic?: string
  /**
   * The address of the article's video. Articles for patients have up to five addresses in this text; see `videosOf`.
   */
  videoUrl?: string
  videoType?: 'Horizontal' | 'Vertical'
  extContent?: ArticleExtContent
  categoryIds?: string[]
  categoryList?: ArticleCategory[]
  positionType?: 'InfoList'

  publishTime?: string
  createTime?: string
  updateTime?: string
  viewCount?: number
  collectCount?: number
  likeCount?: number
  isCollect?: boolean
  isLike?: boolean

  /** Whether the article is offered to the public library. */
  sharePublic?: boolean
  shareStatus?: string
  isSticky?: boolean
  enableNew?: boolean
  enableHot?: boolean
  enableTop?: number
  sort?: number
  /** Whether the team has a copy of this public article. */
  isFavorite?: boolean
  /** In a team's copy of a public article: the id of the public one. */
  refId?: string
}

export interface ProductQuery {
  productType: ProductType
  status?: 'Enable'
  positionType?: 'InfoList'
  title?: string
  teamId?: string
  categoryIds?: string[]
  /** Whether articles without a category are found too. */
  noCategoryStr?: 'true'
  /** Whether the server marks the pinned articles and lists them first. */
  isSticky?: 'true'
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/article/list': PagedCall<ProductQuery, Product>
    '/article/add': Create<{ model: Omit<Product, 'id'> }>
    '/article/update': Write<{ model: Product }>
    '/article/delete': Write<{ id: string }>
    '/product/list': PagedCall<ProductQuery, Product>
    '/product/get': Call<{ id: string; teamId?: string; notUpdateView?: boolean }, { data?: Product }>
    /** The web address under which an article is shared. */
    '/product/getH5': Call<{ id: string }, { data?: string }>
    '/product/deleteByRef': Write<{ model: { teamId: string; refId: string } }>
  }
}

declare module '@/common/categories' {
  interface CategoryTypes {
    /** The categories of public articles and of news. Both have two levels. */
    PatientEducation: true
    DoctorArticle: true
  }
}

declare module '@/common/favorites' {
  interface FavoriteObject {
    coverPic?: string
    /** The status of a favourite article; "Disable" if it was withdrawn. */
    status?: string
  }
}

/** An article as the education picker hands it on. */
export type PickedArticle = Pick<Product, 'id' | 'title' | 'formType' | 'refId'>

declare module '@/common/storage' {
  interface StorageKeys {
    /** The articles that are ticked in the education picker. Only `patientEducation_mass` has a confirmed choice. */
    patientEducation: PickedArticle[]
    patientEducation_mass: PickedArticle[]
  }
}
