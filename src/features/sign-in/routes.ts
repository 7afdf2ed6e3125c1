import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/login': () => import('./pages/SignInPage.vue'),
  // Leaves the developer pages out of most builds. The tests read this file outside a build, where there is no `env`.
  ...(import.meta.env && import.meta.env.VITE_DEVELOPER_SCREENS !== 'true'
    ? {}
    : {
        'pages/dev-config': () => import('./pages/DevSettingsPage.vue'),
        'pages/popup/index': () => import('./pages/RequestLogPage.vue'),
      }),
} satisfies Pages
