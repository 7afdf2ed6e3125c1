import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PATIENT } from '../../sandbox/seed/patients'
import type { Samples } from '../support/samples'

export const samples = {
  // No link may open it; the journeys reach it as a doctor does.
  'pages/signView': {},
  'pages/inquiry/prescription': { as: 'pharmacist' },
  'pages/inquiry/add-prescription': {
    query: { patientId: PATIENT.bowel, prescriptionId: 'prescription-refused' },
  },
  'pages/inquiry/add-diagnose': {
    query: { patientId: PATIENT.lung },
    handOver: { selectDiagnose: [{ id: 'icd-L27.000', name: '药物性皮疹' }] },
  },
  'pages/inquiry/finish-inquiry': { query: { tradeId: INQUIRY.ready } },
  'pages/inquiry/disease-describe': { query: { tradeId: INQUIRY.waiting } },
} satisfies Samples
