import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/search/search-list': () => import('./pages/CentreSearchPage.vue'),
  'pages/search/search-list-common': () => import('./pages/CentreKindPage.vue'),
  'pages/search/search-list-text': () => import('./pages/RoomTextHitsPage.vue'),
  'pages/search/search-date': () => import('./pages/DateSearchPage.vue'),
  'pages/search/search-im': () => import('./pages/ChatSearchPage.vue'),
  'pages/search/search-im-common': () => import('./pages/ChatKindPage.vue'),
  'pages/search/search-im-image': () => import('./pages/ChatPicturesPage.vue'),
} satisfies Pages
