import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/webview': () => import('./pages/WebPage.vue'),
  'pages/custom-webview': () => import('./pages/CustomWebPage.vue'),
  'pages/commonpage/index': () => import('./pages/ServerTextPage.vue'),
  'pages/contact': () => import('./pages/ContactPage.vue'),
  'pages/picView': () => import('./pages/PicturePage.vue'),
  'pages/inquiry/pdf-view': () => import('./pages/PdfPage.vue'),
  'pages/medical/officeWeb': () => import('./pages/DocumentPage.vue'),
  'pages/medical/meetingWeb': () => import('./pages/DocumentPage.vue'),
  'pages/medical/officeOnline': () => import('./pages/DocumentPage.vue'),
  'pages/jumpChat': () => import('./pages/JumpPage.vue'),
  'pages/test': () => import('./pages/TouchTestPage.vue'),
} satisfies Pages
