import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient-laxin/index': () => import('./pages/LampHomePage.vue'),
  'pages/patient-laxin/rule': () => import('./pages/LampRulesPage.vue'),
  'pages/patient-laxin/record': () => import('./pages/LampRecordsPage.vue'),
  'pages/patient-laxin/collection': () => import('./pages/SurveyPage.vue'),
  'pages/patient-laxin/invite/index': () => import('./pages/PointsHomePage.vue'),
  'pages/patient-laxin/invite/rule': () => import('./pages/InvitationRulesPage.vue'),
  'pages/patient-laxin/invite/record': () => import('./pages/PointsRecordsPage.vue'),
  'pages/patient-laxin/invite/landing': () => import('./pages/LandingPage.vue'),
  'pages/patient-laxin/invite/register': () => import('./pages/RegisterPage.vue'),
  'pages/patient-laxin/invite/protocol': () => import('./pages/ProtocolPage.vue'),
} satisfies Pages
