import type { Samples } from '../support/samples'

export const samples = {
  'pages/reply-template/list': {},
  'pages/reply-template/editTemplate': {
    query: { type: 'edit', id: 'reply-template-3', templateType: 'Team' },
  },
} satisfies Samples
