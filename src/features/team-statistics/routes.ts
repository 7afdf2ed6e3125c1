import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/team/patient-stats': () => import('./pages/PatientStatsPage.vue'),
  'pages/patient/team-chart': () => import('./pages/TeamChartPage.vue'),
} satisfies Pages
