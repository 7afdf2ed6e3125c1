import type { PagedCall } from './endpoints'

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
}

export interface CategoryQuery {
  categoryType: keyof CategoryTypes
  /** Part of the name; empty lists all. */
  name?: string
  /** For the kinds that each team keeps for itself. */
  teamId?: string
}

declare module './endpoints' {
  interface Endpoints {
    '/category/list': PagedCall<CategoryQuery, Category>
  }
}
