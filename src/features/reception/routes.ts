import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/onlineReceive': () => import('./pages/ReceptionPage.vue'),
  'pages/user/view-app-examples': () => import('./pages/ReplyTimeExamplePage.vue'),
} satisfies Pages
