import { PATIENT } from '../../sandbox/seed/patients'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/dataManage/patient': { as: 'dataManager' },
  'pages/dataManage/user': { as: 'dataManager' },
  'pages/dataManage/uploadMedical': { as: 'dataManager', query: { patientId: PATIENT.lung } },
} satisfies Samples
