import type { Prescription, PrescriptionItem, PrescriptionStatus } from '@/features/prescriptions/api'
import { pick } from '../rows'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { ACCOUNTS } from './accounts'
import { daysAgo, timeText } from './dates'
import { pdfDocument } from './documents'
import { diagnosisId, DRUGS, FREQUENCIES } from './formulary'
import { inquiriesIn, INQUIRY } from './inquiries'
import { patientsIn } from './patients'
import { reportSheet } from './pictures'
import { userOf } from './users'

export interface StoredPrescription extends Prescription {
  status: PrescriptionStatus
  patientId: string
  teamId: string
  tradeId: string
  doctorId: string
  createdAt: number
  items: PrescriptionItem[]
  /** The doctor or reviewer who has signed the step that the prescription waits for. */
  signerId?: string
  approvedByName?: string
  dispensedByName?: string
  /** The prescription as a picture. From `pictureAt` on, the server sends it as `posterUrl`. */
  picture?: string
  pictureAt?: number
}

/** Draws the prescription again, with the names of all who have reviewed it so far. */
export function drawSheet(world: World, prescription: StoredPrescription) {
  const { patientId, doctorId, diagnosisNames, items, createdAt, approvedByName, dispensedByName } =
    prescription
  const lines = [
    `姓名：${requireRow(patientsIn(world), patientId).name}`,
    `诊断：${diagnosisNames?.join('、')}`,
    `日期：${timeText(createdAt)}`,
    'Rp.',
    ...items.flatMap((item, index) => [
      `${index + 1}. ${item.drugGeneralName} ${item.drugSpecification}，${item.drugQuantity}${item.drugPackageUnit}`,
      [
        item.drugDeliveryRoute,
        `每次${item.drugSingleDose}${item.drugDoseUnit}`,
        item.drugFrequency,
        `${item.useDays}天`,
        item.drugRemark,
      ]
        .filter(Boolean)
        .join('，'),
    ]),
    `医师：${userOf(world, doctorId).physician?.name}`,
    `审核：${approvedByName ?? '—'}，调配：${dispensedByName ?? '—'}`,
  ]
  prescription.picture = reportSheet(world, '电子处方笺', lines)
  prescription.posterPdfUrl = pdfDocument(world, '电子处方笺', lines)
  return prescription
}

function item(name: string, drugSingleDose: number, code: string, useDays: number, drugQuantity: number) {
  const drug = requireRow(DRUGS, DRUGS.find(({ generalName }) => generalName === name)?.id)
  const frequency = requireRow(FREQUENCIES, `frequency-${code}`)
  return {
    id: `item-${drug.id}`,
    drugId: drug.id,
    drugGeneralName: name,
    drugSpecification: drug.specification,
    minPackageQty: drug.minPackageQty,
    drugPackageUnit: drug.packageUnit,
    drugDoseUnit: drug.unit,
    drugFrequency: frequency.name,
    drugFrequencyValue: frequency.value,
    drugFrequencyCode: code,
    drugDeliveryRoute: drug.drugDeliveryRoute,
    drugSingleDose,
    useDays,
    drugQuantity,
    drugRemark: '',
  }
}

export const prescriptionsIn = table((world): StoredPrescription[] => {
  function signed(
    id: string,
    tradeId: string,
    status: PrescriptionStatus,
    rest: Partial<StoredPrescription>,
  ) {
    const { patientId, teamId, advice = {}, confirmedAt = 0 } = requireRow(inquiriesIn(world), tradeId)
    return drawSheet(world, {
      id,
      tradeId,
      status,
      patientId,
      teamId,
      doctorId: 'doctor',
      createdAt: confirmedAt + 1_800_000,
      diagnosisIds: advice.diagnosisIds,
      diagnosisNames: advice.diagnosisNames,
      items: [],
      ...rest,
    })
  }
  const approvedByName = ACCOUNTS.pharmacist.name
  const refill = [item('甲磺酸奥希替尼片', 1, 'qd', 30, 1)]
  return [
    signed('prescription-refused', INQUIRY.refused, 'AuditReject', {
      approvedByName,
      rejectReason: '用法用量不适宜',
      items: [item('盐酸洛哌丁胺胶囊', 4, 'tid', 3, 3)],
    }),
    signed('prescription-done', INQUIRY.done, 'DispensedSign', {
      approvedByName,
      dispensedByName: ACCOUNTS.dispenser.name,
      items: [item('枸橼酸他莫昔芬片', 2, 'qd', 30, 1)],
    }),
    signed('prescription-submitted', 'inquiry-1', 'Submit', { items: [item('地榆升白片', 3, 'tid', 14, 4)] }),
    signed('prescription-approved', 'inquiry-2', 'AuditPassSign', {
      approvedByName,
      items: [item('奥美拉唑肠溶胶囊', 1, 'qd', 14, 1)],
    }),
    signed('prescription-refill-refused', INQUIRY.refill, 'AuditReject', {
      approvedByName,
      rejectReason: '请核对用药天数',
      items: refill.map((line) => ({ ...line, useDays: 3 })),
    }),
    signed('prescription-refill', INQUIRY.refill, 'DispensedSign', {
      createdAt: daysAgo(150, '11:05'),
      approvedByName,
      dispensedByName: ACCOUNTS.dispenser.name,
      items: refill,
    }),
  ]
})

/** An inquiry's latest prescription. */
export const prescriptionOf = (world: World, tradeId: string) =>
  prescriptionsIn(world).findLast((row) => row.tradeId === tradeId)

/** A prescription as the server sends it. */
export function prescriptionView(stored: StoredPrescription): Prescription {
  const isDrawn = (stored.pictureAt ?? 0) <= Date.now()
  return {
    ...pick(stored, 'id', 'status', 'patientId', 'teamId', 'tradeId'),
    ...pick(stored, 'diagnosisIds', 'diagnosisNames', 'rejectReason'),
    prePrescriptionRejectFLag: !!stored.rejectReason,
    ...(isDrawn && { posterUrl: stored.picture, posterPdfUrl: stored.posterPdfUrl }),
  }
}

/** The diagnoses that teams have recorded for their patients, oldest first. */
export const diagnoseRecordsIn = table(
  (world): { teamId?: string; patientId?: string; diagnoseId: string }[] =>
    inquiriesIn(world).map(({ teamId, patientId, description }) => ({
      teamId,
      patientId,
      diagnoseId: diagnosisId(description.diagnose ?? ''),
    })),
)
