import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/aiChat/index': () => import('./pages/AiChatPage.vue'),
} satisfies Pages
