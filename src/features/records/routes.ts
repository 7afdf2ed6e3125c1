import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/recorddetail/detail': () => import('./pages/RecordDetailPage.vue'),
  'pages/patient/recorddetail/geneDetail': () => import('./pages/GeneDetailPage.vue'),
  'pages/dataManage/recorddetail/geneDetail': () => import('./pages/GeneDetailPage.vue'),
  'pages/patient/evaluation-detail': () => import('./pages/EvaluationDetailPage.vue'),
  'pages/dataManage/evaluation-detail': () => import('./pages/EvaluationDetailPage.vue'),
  'pages/patient/evaluation-edit': () => import('./pages/EvaluationEditPage.vue'),
  'pages/dataManage/evaluation-edit': () => import('./pages/EvaluationEditPage.vue'),
  'pages/patient/add-ae': () => import('./pages/AdverseEventPage.vue'),
} satisfies Pages
