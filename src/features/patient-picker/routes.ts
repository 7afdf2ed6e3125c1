import type { Pages } from '@/urls/pages'

// The pickers that can issue a plan. Their components belong to `patients`, which must not import from `plans`.
export const routes = {
  'pages/patient/warning/patients': () => import('./pages/PatientPickerPage.vue'),
  'pages/patient/selectUserList': () => import('./pages/OlderPlanPickerPage.vue'),
} satisfies Pages
