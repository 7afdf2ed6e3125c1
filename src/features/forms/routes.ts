import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/management-plan/scale-list': () => import('./pages/FormListPage.vue'),
  'pages/management-plan/scale-detail': () => import('./pages/FormDetailPage.vue'),
  'pages/management-plan/scale-detail1': () => import('./pages/SamplePreviewPage.vue'),
  'pages/management-plan/scale-record-detail': () => import('./pages/FormRecordPage.vue'),
  'pages/im/symptom-scale-list': () => import('./pages/SymptomFeedbackPage.vue'),
} satisfies Pages
