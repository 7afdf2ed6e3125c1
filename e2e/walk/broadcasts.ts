import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const selectAll = {
  page: 1,
  size: 50,
  total: 50,
  query: { teamId: TEAM.main, statusList: ['Bind'], isDeath: false },
}

export const samples = {
  'pages/patient/message/new_batch': {},
  'pages/patient/message/batch': { query: { type: 'Text' }, handOver: { selectAll } },
  'pages/patient/message/components/notice': {},
  'pages/patient/message/report': {},
} satisfies Samples
