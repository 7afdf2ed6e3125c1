import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'
import type { Stored } from '../support/storage'

const storage: Stored = { teamId: TEAM.main }

export const samples = {
  'pages/management-plan/scale-list': { storage },
  'pages/management-plan/scale-detail': { storage, query: { id: 'form-rash' } },
  'pages/management-plan/scale-detail1': {},
  'pages/management-plan/scale-record-detail': { storage, query: { id: 'form-record-2' } },
  'pages/im/symptom-scale-list': {},
} satisfies Samples
