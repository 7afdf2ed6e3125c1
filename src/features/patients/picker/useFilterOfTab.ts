import { usePage, type Page } from '@/runtime/page'
import { usePatientListStore } from '@/store/patientList'

/** The page that led here, not counting those on which a batch message is written. */
const origin = ({ opener }: Page): Page | undefined =>
  opener?.route.startsWith('pages/patient/message/') ? origin(opener) : opener

/** The filter of the patients tab, if it has opened this picker: that is for those whom the tab shows. */
export const useFilterOfTab = () =>
  origin(usePage())?.route === 'pages/patient/list' ? usePatientListStore().loadedFilter : undefined
