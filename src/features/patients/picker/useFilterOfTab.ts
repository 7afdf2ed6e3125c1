import { usePage, type Page } from '@/runtime/page'
import { usePatientListStore } from '@/store/patientList'

const firstOf = (page: Page): Page => (page.opener ? firstOf(page.opener) : page)

/** The filter of the patients tab, if that is where the doctor came from: they expect those whom it showed. */
export const useFilterOfTab = () =>
  firstOf(usePage()).route === 'pages/patient/list' ? usePatientListStore().$state : undefined
