import type { Samples } from '../support/samples'

export const samples = {
  'pages/login': { as: null },
  'pages/dev-config': { storage: { dev_mode: true } },
  'pages/popup/index': { storage: { dev_mode: true } },
} satisfies Samples
