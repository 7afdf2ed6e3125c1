import type { Samples } from '../support/samples'

export const samples = {
  'pages/user/onlineReceive': { query: { current: 0 }, handOver: { isRecordComplete: 1 } },
  'pages/user/view-app-examples': {},
} satisfies Samples
