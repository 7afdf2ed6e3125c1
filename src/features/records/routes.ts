import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/recorddetail/detail': () => import('./pages/RecordDetailPage.vue'),
  'pages/patient/recorddetail/geneDetail': () => import('./pages/GeneDetailPage.vue'),
  'pages/dataManage/recorddetail/geneDetail': () => import('./pages/GeneDetailPage.vue'),
} satisfies Pages
