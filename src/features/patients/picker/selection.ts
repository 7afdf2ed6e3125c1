import { computed, reactive, ref, watch } from 'vue'
import { hasId, idsOf, toggled, toggledById } from '@/common/lists'
import { storage } from '@/common/storage'
import { msg } from '@/runtime/toast'
import type { TeamPatient, WholeQuery } from '../api'
import { PATIENT_SORT } from '../listQuery'
import { preselected } from './modes'
import type { Picker } from './usePicker'

export interface Selection {
  count: number
  /** The state of the box "全选". */
  isAll: boolean
  has(row: TeamPatient): boolean
  toggle(row: TeamPatient): void
  setAll(on: boolean): void
}

type Source = Pick<Picker, 'list' | 'turn' | 'mode' | 'query'>

/** A selection among the loaded rows. */
export function useTickedRows(picker: Source) {
  const { preselects, limit = Infinity } = picker.mode
  const startIds = preselects ? idsOf(preselected()) : []
  const ids = ref(new Set(startIds))
  const has = (row: TeamPatient) => ids.value.has(row.id)
  const rows = computed(() => picker.list.rows.filter(has).map((row) => ({ ...row, check: true })))
  const count = computed(() => rows.value.length)

  function tick(chosen: string[]) {
    ids.value = new Set(chosen)
    storage.set('batchPatientList', rows.value)
    if (count.value >= limit) msg(`最多选择${limit}个`)
  }

  watch(
    () => picker.turn,
    () => (ids.value = new Set(startIds)),
  )

  return reactive({
    rows,
    count,
    isAll: computed(() => count.value > 0 && count.value >= Math.min(limit, picker.list.rows.length)),
    has,
    toggle: (row: TeamPatient) => tick(toggled([...ids.value], row.id)),
    setAll: (on: boolean) => tick(on ? idsOf(picker.list.rows.slice(0, limit)) : []),
  }) satisfies Selection
}

/** Rows ticked one by one or, after "全选", everyone whom the query finds but for those unticked since. */
export function useWholeQuerySelection(picker: Source, start: { rows: TeamPatient[]; whole?: WholeQuery }) {
  const rows = ref(start.rows)
  /** The ids of the patients taken out of the whole query; undefined while that is not chosen. */
  const excludeIds = ref(start.whole && (start.whole.query?.excludeIds ?? []))
  const total = () => picker.list.total ?? 0
  const isWhole = () =>
    !!excludeIds.value || (total() > 0 && rows.value.length === total() && picker.list.rows.every(has))

  function has(row: TeamPatient) {
    return excludeIds.value ? !excludeIds.value.includes(row.patientId) : hasId(rows.value, row.id)
  }

  function toggle(row: TeamPatient) {
    if (has(row) === hasId(rows.value, row.id)) rows.value = toggledById(rows.value, row)
    excludeIds.value &&= toggled(excludeIds.value, row.patientId)
  }

  function setAll(on: boolean) {
    excludeIds.value = on ? [] : undefined
    rows.value = on ? [...picker.list.rows] : []
  }

  /** The request that lists the selection, unless that is a plain list of rows. */
  function wholeQuery(): WholeQuery | undefined {
    if (!isWhole()) return undefined
    const { page = 1, size = 50 } = picker.list.reply?.total ?? {}
    const query = { ...picker.query, excludeIds: excludeIds.value?.length ? excludeIds.value : undefined }
    return { page, size, query, sort: PATIENT_SORT, total: total() }
  }

  watch(
    () => picker.turn,
    () => setAll(false),
  )

  return reactive({
    rows,
    count: computed(() =>
      excludeIds.value ? Math.max(0, total() - excludeIds.value.length) : rows.value.length,
    ),
    isAll: computed(() => isWhole() && !excludeIds.value?.length),
    has,
    toggle,
    setAll,
    wholeQuery,
  }) satisfies Selection
}
