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
  'pages/patient/add': () => import('./older/OlderPatientPickerPage.vue'),
  'pages/patient/group-list': () => import('./older/OlderGroupsPage.vue'),
  'pages/patient/update-group': () => import('./older/PatientGroupsPage.vue'),
  'pages/patient/manage/group/updateGroup': () => import('./older/OlderGroupChooserPage.vue'),
  'pages/patient/manage/view/index': () => import('./older/GroupMembersPage.vue'),
  'pages/patient/update-team/selectUserList': () => import('./older/OlderTeamPickerPage.vue'),
} satisfies Pages
