import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/detail': () => import('./pages/PatientPage.vue'),
  'pages/dataManage/detail': () => import('./pages/PatientPage.vue'),
  'pages/patient/info': () => import('./pages/ProfilePage.vue'),
  'pages/patient/remark': () => import('./pages/RemarkPage.vue'),
  'pages/patient/overview-settings': () => import('./pages/OverviewSettingsPage.vue'),
} satisfies Pages
