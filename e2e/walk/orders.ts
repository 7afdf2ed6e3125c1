import { CONSULTATION } from '../../sandbox/seed/consultations'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PACKAGE } from '../../sandbox/seed/packages'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/order/list': { query: { current: 2, current2: 0 } },
  'pages/order/personal-detail': { query: { id: INQUIRY.refused } },
  'pages/order/report-detail': { query: { tradeId: INQUIRY.done, type: 'advice' } },
  'pages/order/detail': { query: { id: CONSULTATION.opinions } },
  'pages/order/diagnosticReport': {
    query: { tradeId: CONSULTATION.report, fillInType: 'ReportToBeFilled', currentIsTeamAdmin: 1 },
  },
  'pages/order/follow-detail': { query: { id: PACKAGE.running } },
  'pages/order/follow-up-intro': {},
  'pages/inquiry/inquiry-by-text': {},
} satisfies Samples
