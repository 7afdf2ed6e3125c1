import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/signView': () => import('./pages/SigningPage.vue'),
  'pages/inquiry/prescription': () => import('./pages/PrescriptionListPage.vue'),
  'pages/inquiry/add-prescription': () => import('./pages/PrescriptionPage.vue'),
  'pages/inquiry/add-diagnose': () => import('./pages/DiagnosisPickerPage.vue'),
  'pages/inquiry/finish-inquiry': () => import('./pages/OutpatientRecordPage.vue'),
  'pages/inquiry/disease-describe': () => import('./pages/IllnessPage.vue'),
} satisfies Pages
