import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/team/patient-stats': { storage: { teamId: TEAM.main } },
  'pages/patient/team-chart': {},
} satisfies Samples
