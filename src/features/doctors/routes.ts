import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/user/identified': () => import('./pages/IdentityPage.vue'),
  'pages/user/userInfo': () => import('./pages/CertificationPage.vue'),
  'pages/user/submitSuccess': () => import('./pages/SubmittedPage.vue'),
  'pages/physician/hospital': () => import('./pages/HospitalSearchPage.vue'),
  'pages/physician/business-card': () => import('./pages/BusinessCardPage.vue'),
  'pages/physician/certification': () => import('./pages/OlderCertificationPage.vue'),
  'pages/physician/idcard': () => import('./pages/IdCardPage.vue'),
  'pages/physician/share-info': () => import('./pages/ShareInfoPage.vue'),
  'pages/physician/intro': () => import('./pages/ProfileTextPage.vue'),
  'pages/physician/specialty': () => import('./pages/ProfileTextPage.vue'),
} satisfies Pages
