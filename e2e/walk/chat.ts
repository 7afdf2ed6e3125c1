import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const room = { team_id: TEAM.main, patient_id: PATIENT.lung }

export const samples = {
  'pages/inquiry/index': { query: room, storage: { 'search_im_step1-guide': 'true' } },
  'pages/inquiry/chat-record': { query: { ...room, type: 'chatRecord', oldName: '肿瘤全程管理组' } },
} satisfies Samples
