import { teamPatientView } from '../../sandbox/patients'
import { teamPatientsIn } from '../../sandbox/seed/patients'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/message/new_batch': {},
  'pages/patient/message/batch': (world) => ({
    query: { type: 'Text' },
    handOver: {
      batchText: {
        value: '',
        picList: [],
        recipients: teamPatientsIn(world)
          .slice(0, 3)
          .map((row) => teamPatientView(world, row)),
      },
    },
  }),
  'pages/patient/message/components/notice': {},
  'pages/patient/message/report': {},
} satisfies Samples
