import { PATIENT } from '../../sandbox/seed/patients'
import { EVALUATION } from '../../sandbox/seed/records/evaluations'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/evaluation-detail': { query: { id: EVALUATION.lungLatest } },
  'pages/dataManage/evaluation-detail': { as: 'dataManager', query: { id: EVALUATION.bowelProgression } },
  'pages/patient/evaluation-edit': { query: { patientId: PATIENT.breast, type: 'add' } },
  'pages/dataManage/evaluation-edit': {
    as: 'dataManager',
    query: {
      patientId: PATIENT.bowel,
      teamId: TEAM.dataManage,
      type: 'edit',
      id: EVALUATION.bowelProgression,
    },
  },
  'pages/patient/add-ae': { query: { patientId: PATIENT.lung, id: 'ae-lung-vomiting', editType: 'edit' } },
} satisfies Samples
