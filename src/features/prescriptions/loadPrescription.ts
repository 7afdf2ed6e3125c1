import { rowsOf } from '@/common/lists'
import type { DataOf } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { roleOf, worksInPharmacy } from '@/common/user'
import type { PatientLook } from '@/features/patients/api'
import { useStore } from '@/store/central'
import { newVersionOf } from '@/store/signing/rewrittenPrescription'
import { isInquiryOver, readOrder } from '@/store/signing/sending'
import type { Prescription, PrescriptionItem } from './api'
import { canPrescribe } from './prescriber'
import { viewOf } from './review'

/** The ids in a link to a prescription. */
export interface PrescriptionIds {
  prescriptionId?: string
  tradeId?: string
  patientId?: string
  /** The address of a picture that could not be shown. */
  brokenPicture?: string
}

/**
 * A prescription and its order, as far as they exist. Both are missing for a first prescription whose order only the
 * server knows.
 */
interface Found {
  prescription?: Prescription
  order?: DataOf<'/trade/get'>
}

/**
 * A prescription with what its page needs. The patient is loaded only if the prescription can be edited, and the drugs
 * only if it does not show as a picture.
 */
export interface LoadedPrescription extends Found {
  patientId?: string
  patient?: PatientLook
  items: PrescriptionItem[]
}

async function readPrescription(id?: string) {
  const reply = id ? await request('/prescription/get', { id }) : undefined
  return reply?.success && reply.data ? { prescription: reply.data } : undefined
}

/**
 * The newest version of a prescription without an order. Only this phone knows which version has replaced a refused
 * one.
 */
async function readNewVersion(id: string): ReturnType<typeof readPrescription> {
  const newer = newVersionOf(id)
  return (newer && (await readNewVersion(newer))) || readPrescription(id)
}

/** Whether the prescription belongs to the order. An address can name two that don't match. */
const belongsTo = (order: NonNullable<Found['order']>, { tradeId, patientId }: Prescription) =>
  (!tradeId || tradeId === order.id) && (!patientId || !order.patientId || patientId === order.patientId)

async function readNewest({ prescriptionId, tradeId = '' }: PrescriptionIds): Promise<Found | undefined> {
  const reply = await readOrder(tradeId)
  if (!reply.success || !reply.data) return undefined
  const order = reply.data
  const id = order.prescription?.id ?? prescriptionId
  if (!id) return { order }
  const found = await readPrescription(id)
  return found && belongsTo(order, found.prescription) ? { ...found, order } : undefined
}

/**
 * Reads the prescription that a card or link names, in the right version: each save makes a new one. The doctor gets
 * the newest version; a reviewer gets the one that is to be reviewed.
 */
async function find(named: PrescriptionIds): Promise<Found | undefined> {
  const isReviewer = worksInPharmacy(useStore().userInfo)
  if (named.tradeId && !isReviewer) return readNewest(named)
  if (!named.prescriptionId) return {}
  const found = await readNewVersion(named.prescriptionId)
  const tradeId = found?.prescription.tradeId
  return tradeId && !isReviewer ? readNewest({ ...named, tradeId }) : found
}

export async function readItems(prescriptionId: string) {
  const body = { page: 1, size: 10, query: { prescriptionId }, sort: { createTime: 'ASC' as const } }
  return rowsOf(await request('/prescription-item/list', body))
}

/** The patient of a prescription. A reviewer may have no access to the patient's file, so the order is tried next. */
export async function readPatient({
  patientId,
  tradeId,
}: Pick<Prescription, 'patientId' | 'tradeId'>): Promise<PatientLook | undefined> {
  const file = patientId && (await request('/patient/get', { id: patientId }, { showError: false }))
  if (file && file.success && file.data?.name) return file.data
  const order = tradeId && (await request('/trade/get', { id: tradeId }, { showError: false }))
  return order && order.success && order.data?.patientInfo?.name ? order.data.patientInfo : undefined
}

/** Whether a loaded prescription opens as a form, as its picture, or read-only. */
export function viewOfLoaded({ prescription, order, patient }: Found & Partial<LoadedPrescription>) {
  const isClosed = !!patient?.isDeath || (!!order && isInquiryOver(order))
  return viewOf(roleOf(useStore().userInfo), canPrescribe(), prescription, isClosed)
}

/** Loads a prescription with what its page needs. Undefined if any part could not be read. */
export async function loadPrescription(named: PrescriptionIds): Promise<LoadedPrescription | undefined> {
  const found = await find(named)
  if (!found) return undefined
  if (found.prescription?.posterUrl === named.brokenPicture) delete found.prescription?.posterUrl
  const view = viewOfLoaded(found)
  if (view === 'picture') return { ...found, items: [] }

  const { prescription, order } = found
  const patientId = prescription?.patientId || order?.patientId || named.patientId
  if (!patientId) return undefined
  const [patient, items] = await Promise.all([
    view === 'form' ? readPatient({ patientId, tradeId: order?.id }) : undefined,
    prescription ? readItems(prescription.id) : [],
  ])
  return items && (patient || view !== 'form') ? { ...found, patientId, patient, items } : undefined
}
