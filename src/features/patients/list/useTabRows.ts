import { shallowRef } from 'vue'
import { hasId } from '@/common/lists'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { storage } from '@/common/storage'
import { usePaging } from '@/composables/usePagedList'
import { usePatientListStore, type ListFilter } from '@/store/patientList'
import { PATIENT_SORT, tabQuery } from '../listQuery'

const SIZE = 10

/**
 * The rows of the patients tab. `show` reloads the list and keeps its scroll position. If the doctor has only looked at
 * one patient, just that row reloads, unless `currentPatientId` was removed because more rows may have changed.
 * `settled` delays a load until the filter is final. `loadedFilter` of the store is the filter of the rows on the
 * screen; a picker that opens from the tab starts with it.
 */
export function useTabRows(current: () => ListFilter, settled?: () => unknown) {
  const store = usePatientListStore()
  store.loadedFilter = undefined
  /**
   * The filter that the list uses. The drawer changes the store's filter at each tap, and the list follows only when it
   * closes.
   */
  const wanted = shallowRef<ListFilter>()
  let openedId: string | undefined

  const list = usePaging(
    () => wanted.value,
    async (filter, page, size) => {
      if (page === 1) {
        await settled?.()
        store.loadedFilter = current()
      }
      const query = tabQuery(store.loadedFilter ?? filter)
      return request('/team/patient/list', { page, size, query, sort: PATIENT_SORT })
    },
    { size: SIZE, immediate: false },
  )

  const isStale = () => JSON.stringify(current()) !== JSON.stringify(store.loadedFilter)

  function load() {
    wanted.value = store.loadedFilter = current()
    return list.reload()
  }

  async function reloadRow(patientId: string) {
    const before = store.loadedFilter
    const query = { ...(before && tabQuery(before)), patientId }
    const body = { page: 1, size: SIZE, query, sort: PATIENT_SORT }
    const reply = await request('/team/patient/list', body).catch(ignoreNetworkError)
    if (!reply?.success || before !== store.loadedFilter) return
    // With "all teams", a patient has one row per team. After a move to another team, one of them is gone and another
    // one is new, so the whole list reloads.
    const fresh = reply.list ?? []
    const former = list.rows.filter((row) => row.patientId === patientId)
    if (fresh.length !== former.length || !former.every(({ id }) => hasId(fresh, id))) return list.refresh()
    for (const row of fresh)
      list.rows.splice(
        list.rows.findIndex(({ id }) => id === row.id),
        1,
        row,
      )
  }

  function show() {
    const patientId = storage.take('currentPatientId') === openedId ? openedId : undefined
    openedId = undefined
    if (isStale()) return load()
    return patientId ? reloadRow(patientId) : list.refresh()
  }

  return {
    list,
    load,
    show,
    loadIfChanged: () => (isStale() ? load() : undefined),
    noteOpened: (patientId: string) => storage.set('currentPatientId', (openedId = patientId)),
  }
}
