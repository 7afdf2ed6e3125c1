import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import type { PatientLook } from '@/features/patients/api'
import { parseAddress } from '@/runtime/address'
import { usePage } from '@/runtime/page'
import { useQuery } from '@/urls/useQuery'
import { readPatient } from './loadPrescription'

async function ofPrescription(id: string) {
  const prescription = await request('/prescription/get', { id })
  return prescription.success && prescription.data ? readPatient(prescription.data) : undefined
}

async function ofInquiry(id: string) {
  const order = await request('/trade/get', { id })
  return order.success ? order.data?.patientInfo : undefined
}

async function ofConsultation(tradeId: string): Promise<PatientLook | undefined> {
  const order = await request('/trade/mdt/detail', { query: { tradeId } })
  const patient = order.success && order.data?.mdtTrade?.receptionPatientInfo
  return patient ? { name: patient.patientName, sexDesc: patient.sex, age: patient.age } : undefined
}

/**
 * The kind of the document that the doctor is about to sign, and its patient. The signing page names both, since the
 * page embedded in it may not. Undefined for an agreement, which is about no patient.
 */
export function useDocumentToSign() {
  const { prescriptionId, tradeId, redirectUrl = '' } = useQuery('pages/signView')
  const { route, query } = parseAddress(redirectUrl)
  const reportOf = route === 'pages/order/diagnosticReport' ? query.tradeId : undefined
  const isPrescription = usePage().opener?.route === 'pages/inquiry/add-prescription'

  if (reportOf) return { kind: '会诊报告', patient: useLoader(() => ofConsultation(reportOf)) }
  if (isPrescription && prescriptionId)
    return { kind: '处方', patient: useLoader(() => ofPrescription(prescriptionId)) }
  if (tradeId) return { kind: '门诊病历', patient: useLoader(() => ofInquiry(tradeId)) }
  return undefined
}
