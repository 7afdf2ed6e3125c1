import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/home': () => import('./pages/HomePage.vue'),
} satisfies Pages
