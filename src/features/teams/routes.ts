import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/team/list': () => import('./pages/TeamListPage.vue'),
  'pages/team/add': () => import('./pages/TeamKindPage.vue'),
  'pages/team/edit': () => import('./pages/OlderTeamFormPage.vue'),
  'pages/team/create-team': () => import('./pages/CareGroupWizardPage.vue'),
  'pages/team/create-team-mdt': () => import('./pages/MdtWizardPage.vue'),
  'pages/team/create-team-success': () => import('./pages/TeamSavedPage.vue'),
  'pages/team/add-team-user': () => import('./pages/DoctorPickerPage.vue'),
  'pages/team/team-user-permission': () => import('./pages/PermissionsPage.vue'),
  'pages/team/assistant': () => import('./pages/AssistantPage.vue'),
  'pages/team/doctor': () => import('./pages/SupervisorsPage.vue'),
  'pages/team/reception-time': () => import('./pages/ReceptionDaysPage.vue'),
  'pages/team/user-list': () => import('./pages/TeamSettingsPage.vue'),
  'pages/team/welcome': () => import('./pages/WelcomePage.vue'),
  'pages/team/editContent': () => import('./pages/TeamTextPage.vue'),
  'pages/team/mdtTeamDetail': () => import('./pages/ClinicPage.vue'),
  'pages/inquiry/mdtList': () => import('./pages/RecommendClinicsPage.vue'),
  'pages/inquiry/physician-list': () => import('./pages/RecommendDoctorPage.vue'),
  'pages/inquiry/select-physician-detail': () => import('./pages/DoctorIntroPage.vue'),
} satisfies Pages
