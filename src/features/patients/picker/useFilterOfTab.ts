import { usePage, type Page } from '@/runtime/page'
import { usePatientListStore } from '@/store/patientList'

/** The page from which the picker was opened. Pages for writing a batch message are skipped. */
const origin = ({ opener }: Page): Page | undefined =>
  opener?.route.startsWith('pages/patient/message/') ? origin(opener) : opener

/**
 * The filter of the patients tab, if the picker was opened from there: the picker then starts with the patients whom
 * the tab shows.
 */
export const useFilterOfTab = () =>
  origin(usePage())?.route === 'pages/patient/list' ? usePatientListStore().loadedFilter : undefined
