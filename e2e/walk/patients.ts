import { teamPatientView } from '../../sandbox/patients'
import { PATIENT, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const storage = { teamId: TEAM.main }
const ID = teamPatientId(PATIENT.lung, TEAM.main)
const SETTING = { source: 'setting', patientId: PATIENT.lung, teamPatientId: ID }

export const samples = {
  'pages/patient/list': {},
  'pages/patient/warning/patients_select': {
    storage,
    query: { handler: 'batch', teamPermissionList: 'CustomReply' },
  },
  'pages/patient/manage/group/index': { storage },
  'pages/patient/manage/group/group': { storage, query: SETTING },
  'pages/patient/manage/tag/index': { storage },
  'pages/patient/manage/tag/tag': { storage, query: SETTING },
  'pages/patient/manage/tag/updateTag': { storage, query: { type: 'patient', title: '添加标签' } },
  'pages/patient/add': { storage },
  'pages/patient/group-list': { storage },
  'pages/patient/update-group': { storage, query: { patientId: PATIENT.lung } },
  'pages/patient/manage/group/updateGroup': {
    storage,
    query: { teamPatientIds: [ID], type: 'add', title: '加入分组' },
  },
  'pages/patient/manage/view/index': (world) => ({
    storage,
    query: { name: '靶向治疗' },
    handOver: {
      currentGroupPatient: teamPatientsIn(world)
        .slice(0, 3)
        .map((row) => teamPatientView(world, row)),
    },
  }),
  'pages/patient/update-team/selectUserList': { storage },
} satisfies Samples
