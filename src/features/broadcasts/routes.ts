import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/message/new_batch': () => import('./pages/BatchKindsPage.vue'),
  'pages/patient/message/batch': () => import('./pages/BatchPage.vue'),
  'pages/patient/message/components/notice': () => import('./pages/AnnouncementPage.vue'),
  'pages/patient/message/report': () => import('./pages/ReportPage.vue'),
} satisfies Pages
