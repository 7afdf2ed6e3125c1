import type { Pages } from '@/urls/pages'

// The patient pickers from which plans can be issued. They are not in `patients`, which must not import from `plans`.
export const routes = {
  'pages/patient/warning/patients': () => import('./pages/PatientPickerPage.vue'),
  'pages/patient/selectUserList': () => import('./pages/OlderPlanPickerPage.vue'),
} satisfies Pages
