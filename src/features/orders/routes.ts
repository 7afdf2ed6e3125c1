import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/order/list': () => import('./pages/OrderListPage.vue'),
  'pages/order/personal-detail': () => import('./pages/InquiryDetailPage.vue'),
  'pages/order/report-detail': () => import('./pages/OrderPicturePage.vue'),
  'pages/order/detail': () => import('./pages/MdtDetailPage.vue'),
  'pages/order/diagnosticReport': () => import('./pages/ReportPage.vue'),
  'pages/order/follow-detail': () => import('./pages/FollowDetailPage.vue'),
  'pages/order/follow-up-intro': () => import('./pages/FollowIntroPage.vue'),
  'pages/inquiry/inquiry-by-text': () => import('./pages/TextInquiriesPage.vue'),
} satisfies Pages
