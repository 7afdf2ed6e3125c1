import { shallowRef } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { hasId } from '@/common/lists'
import { storage } from '@/common/storage'
import { usePaging } from '@/composables/usePagedList'
import type { TeamPatientQuery } from '../api'
import { PATIENT_SORT } from '../listQuery'

const SIZE = 10

/**
 * The rows of the patients tab. Whenever it shows they load anew and keep their place; after a look at one of these
 * patients, only that row does, unless `currentPatientId` was removed because others have changed too. `settled` holds
 * a load until the query is final.
 */
export function useTabRows(query: () => TeamPatientQuery, settled?: () => unknown) {
  /** What was asked for last. The drawer changes the filter long before the list is to follow. */
  const asked = shallowRef<TeamPatientQuery>()
  /** The query of the rows, settled. */
  let shown: TeamPatientQuery | undefined
  let openedId: string | undefined

  const list = usePaging(
    () => asked.value,
    async (_, page, size) => {
      if (page === 1) {
        await settled?.()
        shown = query()
      }
      return request('/team/patient/list', { page, size, query: shown, sort: PATIENT_SORT })
    },
    { size: SIZE, immediate: false },
  )

  const isStale = () => JSON.stringify(query()) !== JSON.stringify(shown)

  function load() {
    asked.value = shown = query()
    return list.reload()
  }

  async function reloadRow(patientId: string) {
    const before = shown
    const body = { page: 1, size: SIZE, query: { ...before, patientId }, sort: PATIENT_SORT }
    const reply = await request('/team/patient/list', body).catch(ignoreNetworkError)
    if (!reply?.success || before !== shown) return
    // Over all teams a patient has a row for each. One who has moved leaves a row and enters another.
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
