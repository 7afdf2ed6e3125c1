import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/orvena/index': () => import('./pages/OrvenaPage.vue'),
  'pages/user/orvena/template/index': () => import('./pages/TemplateEditPage.vue'),
  'pages/user/orvena/template/detail': () => import('./pages/TemplateDetailPage.vue'),
  'pages/user/orvena/team': () => import('./pages/TeamChoicePage.vue'),
  'pages/user/orvena/setting': () => import('./pages/EnableSettingPage.vue'),
} satisfies Pages
