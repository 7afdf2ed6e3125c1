import { computed } from 'vue'
import { usePagedList } from '@/composables/usePagedList'
import { departmentChoices, titleChoices } from './choices'

const ONE_PAGE = { size: 50 }

/** The server's departments and titles, ready for `CategoryPicker`. */
export function useProfileChoices() {
  const departments = usePagedList(
    '/category/list',
    () => ({ categoryType: 'Department' as const }),
    ONE_PAGE,
  )
  const titles = usePagedList('/category/list', () => ({ categoryType: 'Position' as const }), ONE_PAGE)
  return {
    departments: computed(() => departmentChoices(departments.rows)),
    titles: computed(() => titleChoices(titles.rows)),
    /** Loads the lists that have failed again. */
    retry: () => Promise.all([departments, titles].map((list) => list.failed && list.reload())),
  }
}
