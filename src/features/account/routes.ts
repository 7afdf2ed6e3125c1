import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user': () => import('./pages/MyPage.vue'),
  'pages/user/setting/index': () => import('./pages/SettingsPage.vue'),
  'pages/user/privacySetting': () => import('./pages/PrivacyPage.vue'),
  'pages/user/personal': () => import('./pages/PersonalPage.vue'),
  'pages/user/aboutus': () => import('./pages/AboutPage.vue'),
  'pages/user/favorite': () => import('./pages/FavoritesPage.vue'),
  'pages/user/feedback': () => import('./pages/FeedbackPage.vue'),
  'pages/feedback': () => import('./pages/FeedbackPage.vue'),
  'pages/feedback/list': () => import('./pages/FeedbackHistoryPage.vue'),
} satisfies Pages
