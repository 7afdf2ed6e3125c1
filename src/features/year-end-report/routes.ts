import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/summary': () => import('./pages/YearEndReportPage.vue'),
} satisfies Pages
