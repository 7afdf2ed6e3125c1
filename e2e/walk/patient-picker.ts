import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const storage = { teamId: TEAM.main }

export const samples = {
  'pages/patient/warning/patients': { storage, query: { handler: 'group' } },
  'pages/patient/selectUserList': { storage },
} satisfies Samples
