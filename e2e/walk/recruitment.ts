import { userOf } from '../../sandbox/seed/users'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient-laxin/index': {},
  'pages/patient-laxin/rule': {},
  'pages/patient-laxin/record': {},
  'pages/patient-laxin/collection': {},
  'pages/patient-laxin/invite/index': {},
  'pages/patient-laxin/invite/rule': {},
  'pages/patient-laxin/invite/record': {},
  'pages/patient-laxin/invite/landing': (world) => ({
    as: null,
    query: { invitationCode: userOf(world, 'doctor').physician?.invitationCode },
  }),
  'pages/patient-laxin/invite/register': { as: null },
  'pages/patient-laxin/invite/protocol': { as: null, query: { dataCode: 'PhysicianUserAgreement' } },
} satisfies Samples
