import type { Samples } from '../support/samples'

export const samples = {
  'pages/home': {},
} satisfies Samples
