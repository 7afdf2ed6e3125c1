import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/medical/index': () => import('./pages/MeetingListPage.vue'),
  'pages/medical/medical-initiate': () => import('./pages/MeetingEditPage.vue'),
  'pages/medical/medical-initiate-add-user': () => import('./pages/MemberPickerPage.vue'),
  'pages/medical/medical-initiate-remind': () => import('./pages/RemindersPage.vue'),
  'pages/medical/medical-initiate-time': () => import('./pages/ReminderTimePage.vue'),
  'pages/medical/medical-detail': () => import('./pages/MeetingDetailPage.vue'),
  'pages/medical/medical-detail-file': () => import('./pages/FileWaitingPage.vue'),
  'pages/medical/medical-detail-accept': () => import('./pages/AcceptedPage.vue'),
  'pages/invitation/index': () => import('./pages/InvitationPage.vue'),
} satisfies Pages
