import { signingAddress } from '../../sandbox/signing'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/signView': (world) => ({ query: { url: signingAddress(world) } }),
} satisfies Samples
