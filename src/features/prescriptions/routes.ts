import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/signView': () => import('./pages/SigningPage.vue'),
} satisfies Pages
