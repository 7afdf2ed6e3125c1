import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/management-plan/list': () => import('./pages/PlanListPage.vue'),
  'pages/management-plan/select-list': () => import('./pages/TemplateChoicePage.vue'),
  'pages/management-plan/edit': () => import('./pages/PlanEditPage.vue'),
  'pages/management-plan/detail': () => import('./pages/PlanDetailPage.vue'),
  'pages/management-plan/share-plan': () => import('./pages/SharePlanPage.vue'),
  'pages/management-plan/patient-list': () => import('./pages/PlanPatientsPage.vue'),
  'pages/management-plan/add-patient': () => import('./pages/IssuePlanPage.vue'),
  'pages/management-plan/select-patient-list': () => import('./pages/RemovePatientsPage.vue'),
  'pages/patient/management/edit': () => import('./pages/IssuedPlanEditPage.vue'),
  'pages/patient/management/detail': () => import('./pages/IssuedPlanDetailPage.vue'),
  'pages/patient/detail-management-recommend': () => import('./pages/RecommendedPlansPage.vue'),
} satisfies Pages
