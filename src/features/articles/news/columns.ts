import type { Category } from '@/common/categories'

/** The first-level column that is open, and the column whose articles are listed. */
export interface ColumnChoice {
  parentId?: string
  id?: string
}

export const firstChildOf = (column?: Category): ColumnChoice => ({
  parentId: column?.id,
  id: column?.children?.[0]?.id,
})

/** Where a link opens the list. An id that no column has still narrows it. */
export function openingChoice(columns: Category[], parentId?: string, linkedId?: string): ColumnChoice {
  const id = linkedId === 'null' ? undefined : linkedId
  if (!columns.length) return {}
  if (!parentId && !id) return firstChildOf(columns[0])
  const start = firstChildOf(columns.find((column) => column.id === parentId))
  return id && id !== parentId ? { ...start, id } : start
}
