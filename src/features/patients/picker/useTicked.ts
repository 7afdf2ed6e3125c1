import { computed, reactive, shallowRef, watch } from 'vue'
import { idsOf, toggledById } from '@/common/lists'
import { useLeaveGuard } from '@/composables/useLeaveGuard'
import type { PagedRows } from '@/composables/usePagedList'
import { useSubmit } from '@/composables/useSubmit'
import { msg } from '@/runtime/toast'
import type { TeamPatient } from '../api'

/** A row about a patient, such as a membership in a team or an issued plan. */
export type PatientRow = Pick<TeamPatient, 'id' | 'patient'>

export interface Ticked<Row extends PatientRow = PatientRow> {
  /** The ticked rows, in the order in which they were ticked. */
  rows: Row[]
  has(row: Row): boolean
  toggle(row: Row): void
  clear(): void
  /** Whether all rows of the list are ticked. */
  isAll: boolean
  /** Whether "全选" can be tapped. */
  canTickAll: boolean
  /** Ticks or unticks all rows that the list finds, also those on pages that are not loaded yet. */
  setAll(on: boolean): unknown
  /** Whether the list is being read for "全选". */
  loading: boolean
}

/**
 * The patients ticked in a list. Ticks stay when the doctor searches or filters for something else. "全选" ticks
 * everybody whom the list finds at that moment, and so reads the whole list again.
 */
export function useTicked<Row extends PatientRow>(
  list: Pick<PagedRows<Row>, 'rows' | 'finished' | 'readAll'>,
  start: Row[] = [],
  /** How many rows "全选" ticks at most. The doctor can tick further ones by hand. */
  limit = Infinity,
) {
  const rows = shallowRef(start)
  const ids = computed(() => new Set(idsOf(rows.value)))
  const has = (row: Row) => ids.value.has(row.id)

  const setAll = useSubmit(async (on: boolean) => {
    const shown = new Set(idsOf(list.rows))
    // `readAll` gives false if the doctor has started another search meanwhile. Nobody is ticked then.
    if (on && !(await list.readAll())) return
    const found = new Set(idsOf(list.rows))
    // Drops ticked rows that were in the list and are gone after the reload. Rows that were ticked in another search
    // stay.
    const kept = rows.value.filter(({ id }) => (found.has(id) ? on : !shown.has(id)))
    const added = list.rows.filter((row) => !has(row))
    rows.value = on ? [...kept, ...added].slice(0, limit) : kept
  })
  const isFull = () => rows.value.length >= limit
  watch(rows, () => isFull() && msg(`最多选择${limit}个`))

  useLeaveGuard(() => rows.value.length !== start.length || start.some(({ id }) => !ids.value.has(id)), {
    question: {
      content: '已选择的患者尚未确认，确定放弃吗？',
      confirmText: '放弃',
      cancelText: '继续选择',
    },
  })

  return reactive({
    rows,
    has,
    toggle: (row: Row) => void (rows.value = toggledById(rows.value, row)),
    clear: () => void (rows.value = []),
    isAll: computed(() => isFull() || (list.finished && list.rows.length > 0 && list.rows.every(has))),
    canTickAll: computed(() => list.rows.length > 0 && !setAll.busy),
    setAll,
    loading: computed(() => setAll.busy),
  }) as Ticked<Row>
}
