import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/warning/index': () => import('./pages/SettingListPage.vue'),
  'pages/patient/warning/view': () => import('./pages/SettingDetailPage.vue'),
  'pages/patient/warning/edit': () => import('./pages/SettingEditPage.vue'),
  'pages/patient/warning-record': () => import('./pages/WarningRecordsPage.vue'),
} satisfies Pages
