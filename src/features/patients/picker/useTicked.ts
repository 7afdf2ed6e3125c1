import { computed, reactive, shallowRef } from 'vue'
import { idsOf, toggledById } from '@/common/lists'
import type { PagedRows } from '@/composables/usePagedList'
import { useSubmit } from '@/composables/useSubmit'
import type { Patient } from '../api'

/** A row about a patient, such as a membership in a team or an issued plan. */
export interface PatientRow {
  id: string
  patient?: Patient
}

export interface Ticked<Row extends PatientRow = PatientRow> {
  /** In the order in which they were ticked. */
  rows: Row[]
  has(row: Row): boolean
  toggle(row: Row): void
  clear(): void
  /** Everyone whom the list finds is ticked. */
  isAll: boolean
  /** "全选" can be tapped. */
  canTickAll: boolean
  /** Ticks or unticks everyone whom the list finds. */
  setAll(on: boolean): unknown
  /** Those not yet loaded are on their way. */
  loading: boolean
}

/**
 * The people ticked in a list. They are ticked for good, whatever the list is searched or filtered for later;
 * "全选" adds everyone whom the present query finds, and loads those first whom the list does not show yet.
 */
export function useTicked<Row extends PatientRow>(
  list: Pick<PagedRows<Row>, 'rows' | 'finished' | 'loadAll'>,
  start: Row[] = [],
) {
  const rows = shallowRef(start)
  const ids = computed(() => new Set(idsOf(rows.value)))
  const has = (row: Row) => ids.value.has(row.id)

  const setAll = useSubmit(async (on: boolean) => {
    // A search that begins meanwhile is for other people.
    if (on && !(await list.loadAll())) return
    const found = new Set(idsOf(list.rows))
    rows.value = on
      ? [...rows.value, ...list.rows.filter((row) => !has(row))]
      : rows.value.filter(({ id }) => !found.has(id))
  })

  return reactive({
    rows,
    has,
    toggle: (row: Row) => void (rows.value = toggledById(rows.value, row)),
    clear: () => void (rows.value = []),
    isAll: computed(() => list.finished && list.rows.length > 0 && list.rows.every(has)),
    canTickAll: computed(() => list.rows.length > 0 && !setAll.busy),
    setAll,
    loading: computed(() => setAll.busy),
  }) as Ticked<Row>
}
