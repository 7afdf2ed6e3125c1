import { memberId, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { serviceOf } from '../../sandbox/teams/mdtService'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/team/list': {},
  'pages/team/add': { query: { pl: true } },
  'pages/team/edit': { query: { id: TEAM.personal } },
  'pages/team/create-team': { query: { teamId: TEAM.paid, source: 'teamEdit', step: 1 } },
  'pages/team/create-team-mdt': { query: { teamId: TEAM.mdt, source: 'teamEdit', step: 3 } },
  'pages/team/create-team-success': {
    query: { teamName: '乳腺肿瘤随访组', teamId: TEAM.paid, chargeType: 'Charge', source: 'teamAdd' },
  },
  'pages/team/add-team-user': { query: { id: TEAM.main, teamType: 'PatientManager' } },
  'pages/team/team-user-permission': {
    query: { teamUserId: memberId('member', TEAM.main), source: 'member' },
  },
  'pages/team/assistant': { query: { id: memberId('nurse', TEAM.main), teamId: TEAM.main } },
  'pages/team/doctor': { query: { teamId: TEAM.main } },
  'pages/team/reception-time': (world) => ({
    handOver: {
      receptionTimeGroupList: serviceOf(world, requireRow(teamsIn(world), TEAM.mdt)).receptionTimeGroupList,
    },
  }),
  'pages/team/user-list': { storage: { teamId: TEAM.main } },
  'pages/team/welcome': { storage: { teamId: TEAM.main } },
  'pages/team/editContent': { query: { id: TEAM.mdt, type: 'intro' } },
  'pages/team/mdtTeamDetail': { query: { teamId: TEAM.mdt, operation: true } },
  'pages/inquiry/mdtList': {},
  'pages/inquiry/physician-list': { query: { teamId: TEAM.mdt } },
  'pages/inquiry/select-physician-detail': { query: { userId: 'doctor' } },
} satisfies Samples
