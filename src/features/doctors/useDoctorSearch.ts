import { reactive, ref } from 'vue'
import { request, type RequestOptions } from '@/common/server/httpClient'
import { hasNext, usePaging, type PagedRows, type PageReply } from '@/composables/usePagedList'
import type { DoctorFilter, FoundDoctor } from './api'

export interface DoctorFinder<Row> {
  /** The text that was last searched for. */
  keyword: string
  list: PagedRows<Row>
  find(keyword: string): Promise<void>
}

type Source<Row> = (keyword: string, paging: { page: number; size: number }) => Promise<PageReply<Row>>

/** The state behind `DoctorSearch`: `useDoctorSearch(certifiedDoctors({ notContainSelf: true }))`. */
export function useDoctorSearch<Row extends { userId?: string }>(source: Source<Row>) {
  const keyword = ref('')
  const list = usePaging(
    () => keyword.value,
    (text, page, size) => source(text, { page, size }),
    { key: (row) => row.userId },
  )

  function find(text: string) {
    keyword.value = text
    return list.reload()
  }

  return reactive({ keyword, list, find }) as DoctorFinder<Row>
}

export const certifiedDoctors =
  (filter: DoctorFilter, options?: RequestOptions): Source<FoundDoctor> =>
  (keyword, paging) =>
    request(
      '/physician/list',
      {
        ...paging,
        query: { role: 'Doctor', status: 'Enable', keyword, auditStatus: 'Audited', ...filter },
      },
      options,
    )

/** Searches doctors and nurses together. The server lists one role at a time, and may refuse to list nurses. */
export function certifiedDoctorsAndNurses(filter: DoctorFilter): Source<FoundDoctor> {
  const findDoctors = certifiedDoctors(filter)
  const findNurses = certifiedDoctors({ ...filter, role: 'Nurse' }, { showError: 'network' })
  return async (keyword, paging) => {
    const pages = await Promise.all([findDoctors(keyword, paging), findNurses(keyword, paging)])
    return {
      success: pages[0].success,
      list: pages.flatMap(({ list = [] }) => list),
      next_page: pages.some((reply) => hasNext(reply, paging.page)),
    }
  }
}
