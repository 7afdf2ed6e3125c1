import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/dataManage/patient': () => import('./pages/DataPatientsPage.vue'),
  'pages/dataManage/user': () => import('./pages/DataUserPage.vue'),
  'pages/dataManage/uploadMedical': () => import('./pages/RecordUploadPage.vue'),
} satisfies Pages
