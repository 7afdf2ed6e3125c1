import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/reply-template/list': () => import('./pages/TemplateListPage.vue'),
  'pages/reply-template/editTemplate': () => import('./pages/TemplateEditPage.vue'),
} satisfies Pages
