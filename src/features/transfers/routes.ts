import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/request-list': () => import('./pages/CheckInsPage.vue'),
  'pages/patient/request-detail': () => import('./pages/CheckInPage.vue'),
  'pages/patient/bind-team': () => import('./pages/BindDoctorPage.vue'),
  'pages/patient/manage/team/select-team-or-doctor': () => import('./pages/TargetPage.vue'),
  'pages/patient/manage/team/select-receive-team': () => import('./pages/ReceivingTeamPage.vue'),
  'pages/patient/manage/team/index': () => import('./pages/OlderTargetPage.vue'),
  'pages/patient/manage/team/confirm': () => import('./pages/ConfirmPage.vue'),
  'pages/team/transfer/transfer-request': () => import('./pages/TransferRequestsPage.vue'),
  'pages/patient/transApply/index': () => import('./pages/MockUpPage.vue'),
} satisfies Pages
