import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/list': {},
} satisfies Samples
