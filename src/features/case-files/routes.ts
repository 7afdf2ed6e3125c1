import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/medical/medical-detail-patient': () => import('./pages/PatientChoicePage.vue'),
  'pages/caseFile/index': () => import('./pages/BuilderPage.vue'),
} satisfies Pages
