import { storage } from '@/common/storage'
import { usePage, type Page } from '@/runtime/page'
import { usePatientListStore } from '@/store/patientList'
import { SUPERVISED } from '../list/useTabFilter'

/** The page that led here, not counting those on which a batch message is written. */
const origin = ({ opener }: Page): Page | undefined =>
  opener?.route.startsWith('pages/patient/message/') ? origin(opener) : opener

/** The filter of the patients tab, if its "批量管理" has opened this picker: it is for those whom the tab shows. */
export const useFilterOfTab = () =>
  origin(usePage())?.route === 'pages/patient/list'
    ? {
        ...usePatientListStore().$state,
        supervised: storage.get('filterMangeId') === SUPERVISED.id,
      }
    : undefined

export type FilterOfTab = ReturnType<typeof useFilterOfTab>
