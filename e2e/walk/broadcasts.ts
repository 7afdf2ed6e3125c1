import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/message/new_batch': {},
  'pages/patient/message/batch': { query: { type: 'Text' } },
  'pages/patient/message/components/notice': {},
  'pages/patient/message/report': {},
} satisfies Samples
