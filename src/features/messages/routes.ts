import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/message/index': () => import('./pages/MessageCentrePage.vue'),
  'pages/message/sys': () => import('./pages/SystemMessagesPage.vue'),
  'pages/message/week': () => import('./pages/WeeklySummaryPage.vue'),
  'pages/message/team': () => import('./pages/TeamSummaryPage.vue'),
  'pages/setting/message': () => import('./pages/NotificationSwitchPage.vue'),
} satisfies Pages
