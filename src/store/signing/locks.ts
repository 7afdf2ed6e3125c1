import type { Write } from '@/common/endpoints'
import { request } from '@/common/httpClient'

interface ExaminedPrescription {
  prescriptionId: string
  tradeId: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/tradeDiagnosisReport/mdt/clear': Write<{ tradeId: string }, object>
    '/prescription/clearLock': Write<ExaminedPrescription, object>
  }
}

/** Releases the editing lock of an MDT consultation report. */
export const clearTradeDiagnosisReportEditStatus = ({ tradeId }: { tradeId: string }) =>
  request('/tradeDiagnosisReport/mdt/clear', { tradeId })

/** Releases the examining lock of a prescription. */
export const clearInquiryExaminingStatus = ({ prescriptionId, tradeId }: ExaminedPrescription) =>
  request('/prescription/clearLock', { prescriptionId, tradeId })
