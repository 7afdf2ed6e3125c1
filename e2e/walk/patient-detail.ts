import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const patientId = PATIENT.lung
const teamId = TEAM.main

export const samples = {
  'pages/patient/detail': { query: { patientId, teamId, source: 'patientList' } },
  'pages/dataManage/detail': {
    as: 'dataManager',
    query: { patientId },
    storage: { userPlatform: { dataManageTeamId: TEAM.dataManage, teamRole: ['Admin'] } },
  },
  'pages/patient/info': { query: { id: patientId } },
  'pages/patient/remark': { query: { patientId, teamId, isPermission: true } },
  'pages/patient/overview-settings': { query: { patientId, teamId }, ofNobody: true },
} satisfies Samples
