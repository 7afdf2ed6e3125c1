import type { Create, PagedCall } from './server/endpoints'

/** A node of one of the server's category trees: departments, titles, tags, catalogues. */
export interface Category {
  id: string
  name: string
  code?: string
  value?: string
  children?: Category[]
}

/**
 * The server's names of the category trees. A feature that reads another tree adds it by `declare module
 * '@/common/categories'`.
 */
export interface CategoryTypes {
  Department: true
  Position: true
  /** The tags of articles and reply templates: a team's, and a doctor's own. */
  PrivyPatientEducation: true
  PersonalPatientEducation: true
}

export interface CategoryQuery {
  categoryType: keyof CategoryTypes
  /** Lists only categories whose name contains this text. Empty lists all. */
  name?: string
  /** The team whose categories are listed, for trees of which each team has its own. */
  teamId?: string
  groupType?: 'Tag' | 'Cate'
  /** Whether the job titles are sorted by rank. */
  isPositionSort?: boolean
  /** This field and the next choose which criteria the patient filter offers. */
  isVevaruShow?: boolean
  cancerType?: string
}

declare module './server/endpoints' {
  interface Endpoints {
    '/category/list': PagedCall<CategoryQuery, Category>
    '/category/add': Create<{ model: CategoryQuery & { name: string } }, { data?: Category }>
  }
}
