import type { Category } from '@/common/categories'

/** The first-level column of the news that is open, and the column below it whose articles are listed. */
export interface ColumnChoice {
  parentId?: string
  id?: string
}

/** A first-level column, opened at the first column below it. */
export const firstChildOf = (column?: Category): ColumnChoice => ({
  parentId: column?.id,
  id: column?.children?.[0]?.id,
})

/**
 * The column of the news to open at first, from the ids in a link. An unknown id is used all the same, and the list
 * then finds no articles.
 */
export function openingChoice(columns: Category[], parentId?: string, id?: string): ColumnChoice {
  if (!columns.length) return {}
  if (!parentId && !id) return firstChildOf(columns[0])
  const start = firstChildOf(columns.find((column) => column.id === parentId))
  return id && id !== parentId ? { ...start, id } : start
}
