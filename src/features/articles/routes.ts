import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/article/teaching-list': () => import('./pages/TeachingListPage.vue'),
  'pages/article/teaching-detail': () => import('./pages/TeachingDetailPage.vue'),
  'pages/article/teaching-edit': () => import('./pages/TeachingEditPage.vue'),
  'pages/news/list': () => import('./pages/NewsListPage.vue'),
  'pages/column-detail': () => import('./pages/NewsDetailPage.vue'),
} satisfies Pages
