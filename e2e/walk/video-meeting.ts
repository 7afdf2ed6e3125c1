import { MEETING } from '../../sandbox/seed/meetings'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/medical/meeting': { holdsBack: true, query: { id: MEETING.running } },
} satisfies Samples
