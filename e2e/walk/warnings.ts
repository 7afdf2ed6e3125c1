import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { SETTING } from '../../sandbox/seed/warnings'
import type { Samples } from '../support/samples'
import type { Stored } from '../support/storage'

const storage: Stored = { teamId: TEAM.main }
const patientId = PATIENT.lung

export const samples = {
  'pages/patient/warning/index': { storage, query: { patientId } },
  'pages/patient/warning/view': { storage, query: { id: SETTING.platelets, patientId } },
  'pages/patient/warning/edit': {
    storage,
    query: { info: { patientId, parseTemplateName: '白细胞（WBC）' } },
  },
  'pages/patient/warning-record': { query: { allTeam: true } },
} satisfies Samples
