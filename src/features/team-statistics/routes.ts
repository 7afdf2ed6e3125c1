import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/team/patient-stats': () => import('./pages/PatientStatsPage.vue'),
} satisfies Pages
