import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/reply-template/list': { storage: { teamId: TEAM.main } },
  'pages/reply-template/editTemplate': {
    query: { type: 'edit', id: 'reply-template-3', templateType: 'Team' },
  },
} satisfies Samples
