import { teamPatientView } from '../../sandbox/patients'
import { PATIENT, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/request-list': {},
  'pages/patient/request-detail': { query: { teamPatientId: teamPatientId(PATIENT.waiting, TEAM.main) } },
  'pages/patient/bind-team': { query: { teamUserId: 'colleague-1' } },
  'pages/patient/manage/team/select-team-or-doctor': { query: { nowTeamId: TEAM.paid } },
  'pages/patient/manage/team/select-receive-team': { query: { nowTeamId: TEAM.joined } },
  'pages/patient/manage/team/index': { query: { nowTeamId: TEAM.paid } },
  'pages/patient/manage/team/confirm': (world) => ({
    query: {
      transferType: 'TEAM',
      fromTeamId: TEAM.main,
      teamId: TEAM.digestive,
    },
    handOver: {
      teamPatients: JSON.stringify(
        teamPatientsIn(world)
          .slice(1, 3)
          .map((row) => teamPatientView(world, row)),
      ),
    },
  }),
  'pages/team/transfer/transfer-request': { query: { current: 1 } },
  'pages/patient/transApply/index': {},
} satisfies Samples
