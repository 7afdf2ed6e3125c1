import type { Samples } from '../support/samples'

export const samples = {
  'pages/user/orvena/index': {},
  'pages/user/orvena/template/index': { query: { id: 'orvena-3' } },
  'pages/user/orvena/template/detail': { query: { id: 'orvena-1' } },
  'pages/user/orvena/team': { query: { id: 'orvena-1', type: 'open' } },
  'pages/user/orvena/setting': {
    query: { id: 'orvena-4', type: 'list' },
    handOver: { teamIds: { checkedAll: true, unCheckedAll: true, teamIds: [] } },
  },
  'pages/user/aiChat/index': {},
  'pages/user/summary': { as: null, query: { userId: 'doctor', isMySelf: 'false' } },
} satisfies Samples
