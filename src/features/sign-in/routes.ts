import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/login': () => import('./pages/SignInPage.vue'),
  'pages/dev-config': () => import('./pages/DevSettingsPage.vue'),
  'pages/popup/index': () => import('./pages/RequestLogPage.vue'),
} satisfies Pages
