import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/list': () => import('./pages/PatientListPage.vue'),
} satisfies Pages
