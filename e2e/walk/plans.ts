import { issuedPlanId } from '../../sandbox/seed/issuedPlans'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'
import type { Stored } from '../support/storage'

const storage: Stored = { teamUserRole: { role: ['Admin'] } }
const id = PLAN.targeted
const issued = { id: issuedPlanId(id, PATIENT.lung) }

export const samples = {
  'pages/management-plan/list': { storage: { teamId: TEAM.main } },
  'pages/management-plan/select-list': { storage },
  'pages/management-plan/edit': { storage, query: { id } },
  'pages/management-plan/detail': { storage, query: { id } },
  'pages/management-plan/share-plan': { storage, query: { id, teamId: TEAM.main } },
  'pages/management-plan/patient-list': { storage, query: { planId: id } },
  'pages/management-plan/add-patient': { storage, query: { planId: id } },
  'pages/management-plan/select-patient-list': { storage, query: { planId: id } },
  'pages/patient/management/edit': { storage, query: { ...issued, nodeId: 'Month2' } },
  'pages/patient/management/detail': { storage, query: issued },
  'pages/patient/detail-management-recommend': {
    storage,
    query: { patientId: PATIENT.stomach, patientName: '石决明', teamId: TEAM.main },
  },
} satisfies Samples
