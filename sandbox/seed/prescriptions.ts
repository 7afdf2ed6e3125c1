import type { Prescription } from '@/features/prescriptions/api'
import { table } from '../world'
import { INQUIRY } from './orders'
import { PATIENT } from './patients'
import { reportSheet } from './pictures'
import { TEAM } from './teams'

export const prescriptionsIn = table((world): Prescription[] => {
  function signed(drug: string, usage: string) {
    const posterUrl = reportSheet(world, '电子处方笺', ['Rp.', drug, usage])
    return { teamId: TEAM.personal, posterUrl, posterPdfUrl: posterUrl }
  }
  return [
    {
      ...{ id: 'prescription-refused', tradeId: INQUIRY.refused, patientId: PATIENT.bowel },
      ...{ status: 'AuditReject', rejectReason: '用法用量不适宜' },
      ...signed('盐酸洛哌丁胺胶囊 2mg×12粒', '口服，每次 8mg，每日三次'),
    },
    {
      ...{ id: 'prescription-done', tradeId: INQUIRY.done, patientId: PATIENT.breast },
      status: 'DispensedSign',
      ...signed('来曲唑片 2.5mg×30片', '口服，每次 2.5mg，每日一次'),
    },
  ]
})
