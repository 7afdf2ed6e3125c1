import type { Pages } from '@/urls/pages'

export const routes = {
  'pages/patient/list': () => import('./pages/PatientListPage.vue'),
  'pages/patient/warning/patients_select': () => import('./pages/RecipientPickerPage.vue'),
  'pages/patient/manage/group/index': () => import('./pages/GroupsPage.vue'),
  'pages/patient/manage/group/group': () => import('./pages/GroupChooserPage.vue'),
  'pages/patient/manage/tag/index': () => import('./pages/TagsPage.vue'),
  'pages/patient/manage/tag/tag': () => import('./pages/TagChooserPage.vue'),
  'pages/patient/manage/tag/updateTag': () => import('./pages/TagEditorPage.vue'),

  // Older pages. The rest of the app does not lead to them: only a link from outside does, or another of them.
  'pages/patient/add': () => import('./pages/OlderPatientPickerPage.vue'),
  'pages/patient/group-list': () => import('./pages/OlderGroupsPage.vue'),
  'pages/patient/update-group': () => import('./pages/PatientGroupsPage.vue'),
  'pages/patient/manage/group/updateGroup': () => import('./pages/OlderGroupChooserPage.vue'),
  'pages/patient/manage/view/index': () => import('./pages/GroupMembersPage.vue'),
  'pages/patient/update-team/selectUserList': () => import('./pages/OlderTeamPickerPage.vue'),
} satisfies Pages
