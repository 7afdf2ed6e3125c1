import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/home': () => import('./pages/HomePage.vue'),
  'pages/home/consultation': () => import('./pages/ConsultationPage.vue'),
  'pages/home/daily': () => import('./pages/DailyPage.vue'),
  'pages/home/research': () => import('./pages/ResearchPage.vue'),
  'pages/home/research-news': () => import('./pages/ResearchNewsPage.vue'),
} satisfies Pages
