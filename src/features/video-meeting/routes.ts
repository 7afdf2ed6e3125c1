import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/medical/meeting': () => import('./pages/MeetingPage.vue'),
} satisfies Pages
