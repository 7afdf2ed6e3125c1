import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/inquiry/index': () => import('./pages/ChatPage.vue'),
  'pages/inquiry/chat-record': () => import('./pages/ChatHistoryPage.vue'),
} satisfies Pages
