import type { Create, PagedCall } from './server/endpoints'

/** A node of one of the server's category trees: departments, titles, tags, catalogues. */
export interface Category {
  id: string
  name: string
  code?: string
  value?: string
  children?: Category[]
}

/** The kinds of tree. A feature that reads another kind adds it by `declare module '@/common/categories'`. */
export interface CategoryTypes {
  Department: true
  Position: true
  /** The tags of articles and reply templates: a team's, and a doctor's own. */
  PrivyPatientEducation: true
  PersonalPatientEducation: true
}

export interface CategoryQuery {
  categoryType: keyof CategoryTypes
  /** Part of the name; empty lists all. */
  name?: string
  /** For the kinds that each team keeps for itself. */
  teamId?: string
  groupType?: 'Tag' | 'Cate'
  /** Titles come in the order of their rank. */
  isPositionSort?: boolean
  /** The next two narrow the screening criteria. */
  isVevaruShow?: boolean
  cancerType?: string
}

declare module './server/endpoints' {
  interface Endpoints {
    '/category/list': PagedCall<CategoryQuery, Category>
    '/category/add': Create<{ model: CategoryQuery & { name: string } }, { data?: Category }>
  }
}
