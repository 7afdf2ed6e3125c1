import { issuedPlanId } from '../../sandbox/seed/issuedPlans'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import type { Samples } from '../support/samples'

const id = PLAN.targeted
const issued = { id: issuedPlanId(id, PATIENT.lung) }

export const samples = {
  'pages/management-plan/list': { storage: { teamId: TEAM.main } },
  'pages/management-plan/select-list': {},
  'pages/management-plan/edit': { query: { id } },
  'pages/management-plan/detail': { query: { id } },
  'pages/management-plan/share-plan': { query: { id, teamId: TEAM.main } },
  'pages/management-plan/patient-list': { query: { planId: id } },
  'pages/management-plan/add-patient': { query: { planId: id } },
  'pages/management-plan/select-patient-list': { query: { planId: id } },
  'pages/patient/management/edit': { query: { ...issued, nodeId: 'Month2' } },
  'pages/patient/management/detail': { query: issued },
  'pages/patient/detail-management-recommend': {
    query: { patientId: PATIENT.stomach, patientName: '石决明', teamId: TEAM.main },
  },
} satisfies Samples
