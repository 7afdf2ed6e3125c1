import { RECORD } from '../../sandbox/seed/records/courses'
import type { Samples } from '../support/samples'

export const samples = {
  'pages/patient/recorddetail/detail': { query: { id: RECORD.lungBlood } },
  'pages/patient/recorddetail/geneDetail': { query: { id: RECORD.lungGenes } },
  'pages/dataManage/recorddetail/geneDetail': { as: 'dataManager', query: { id: RECORD.bowelGenes } },
} satisfies Samples
