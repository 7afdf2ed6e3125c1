import type { UserInfo } from '@/common/user'
import type { ListedPrescription, PrescriptionStatus } from '@/features/prescriptions/api'
import { postMessage } from './chat/post'
import { isSwitchedOn } from './metaData'
import { endInquiry, inquiryOfChat, inquiryView, requireRunning } from './orders/inquiries'
import { isReviewer, ownOrder } from './orders/order'
import { patientView } from './patients'
import { prescriptionCard } from './seed/conversations/inquiry'
import { timeText } from './seed/dates'
import {
  DELIVERY_ROUTES,
  DIAGNOSES,
  DRUGS,
  FORBIDDEN_DRUGS,
  FREQUENCIES,
  REFUSAL_REASONS,
} from './seed/formulary'
import { inquiriesIn } from './seed/inquiries'
import {
  diagnoseRecordsIn,
  drawSheet,
  prescriptionOf,
  prescriptionsIn,
  prescriptionView,
  type StoredPrescription,
} from './seed/prescriptions'
import { physicianOf } from './seed/users'
import { requireRow, matches, paged, refuse, serve, type Context } from './serve'
import { signingAddress } from './signing'
import { newId, removeRows, table, type World } from './world'

interface Step {
  from: PrescriptionStatus
  signed: PrescriptionStatus
  refused?: PrescriptionStatus
  nameField?: 'approvedByName' | 'dispensedByName'
}

/** What each role's signature, or refusal, does to a prescription. */
const STEPS: Record<string, Step | undefined> = {
  Doctor: { from: 'Init', signed: 'Submit' },
  Pharmacist: {
    from: 'Submit',
    signed: 'AuditPassSign',
    refused: 'AuditReject',
    nameField: 'approvedByName',
  },
  Dispense: {
    from: 'AuditPassSign',
    signed: 'DispensedSign',
    refused: 'DispenseReject',
    nameField: 'dispensedByName',
  },
}

const REPLACEABLE: PrescriptionStatus[] = ['Init', 'AuditReject', 'DispenseReject']
const DRAWING_MS = 1000

/** The reviewer who has locked a prescription in order to sign, by the prescription's id. */
const locksIn = table(() => new Map<string, string>())

function visible(id: string | undefined, context: Context) {
  const prescription = requireRow(prescriptionsIn(context.world), id)
  ownOrder(inquiriesIn(context.world), prescription.tradeId, context)
  return prescription
}

function stepOf({ role }: UserInfo, { status }: StoredPrescription) {
  const step = STEPS[role ?? 'Doctor']
  return step?.from === status ? step : refuse(-409, '处方状态已变化，请刷新')
}

function advance({ world, user }: Context, prescription: StoredPrescription, status: PrescriptionStatus) {
  const { nameField } = stepOf(user, prescription)
  if (nameField) prescription[nameField] = user.physician?.name
  else prescription.pictureAt = Date.now() + DRAWING_MS
  Object.assign(prescription, { status, signerId: undefined })
  postMessage(world, prescription, prescriptionCard(drawSheet(world, prescription)))
}

function listed(world: World, prescription: StoredPrescription): ListedPrescription {
  const { tradeId, doctorId, patientId, createdAt, approvedByName, dispensedByName } = prescription
  const { name, sexDesc, age, headPic } = patientView(world, patientId)
  const { medicalRecordPngOssUrl } = inquiryView(world, requireRow(inquiriesIn(world), tradeId))
  return {
    ...prescriptionView(prescription),
    outTradeNo: `CF${createdAt}`,
    createTime: timeText(createdAt),
    approvedByName,
    dispensedByName,
    patient: { name, sexDesc, age, headPic },
    trade: { medicalRecordPngOssUrl },
    physicianName: physicianOf(world, doctorId)?.name,
  }
}

export const prescriptions = serve(
  {
    '/prescription/get': ({ id }, context) => ({ data: prescriptionView(visible(id, context)) }),

    '/prescription-item/list': (body, context) =>
      paged(body, visible(body.query?.prescriptionId, context).items),

    '/prescription/get-by-team': ({ tradeId }, context) => {
      const latest = prescriptionOf(context.world, ownOrder(inquiriesIn(context.world), tradeId, context).id)
      return { data: latest && prescriptionView(latest) }
    },

    '/prescription/list': (body, { world, user }) => {
      const unseen = user.role === 'Dispense' ? ['Init', 'Submit', 'AuditReject'] : ['Init']
      const rows = prescriptionsIn(world)
        .filter(({ status }) => isReviewer(user) && !unseen.includes(status))
        .sort((a, b) => b.createdAt - a.createdAt)
      return paged(
        body,
        rows.map((row) => listed(world, row)),
      )
    },

    '/prescription/init': (
      { prescription: asked, prescriptionItemList, callBackUrl, ...answer },
      context,
    ) => {
      const { world, user } = context
      if (user.physician?.recordStatus !== 'Complete' || isReviewer(user))
        refuse(-403, '您还未备案不能开处方')
      const tradeId = asked.tradeId ?? inquiryOfChat(world, asked.teamId, asked.patientId)?.id ?? ''
      const { teamId, patientId } = requireRunning(ownOrder(inquiriesIn(world), tradeId, context))
      if (patientId !== asked.patientId) refuse(-400, '患者与订单不符')
      if (teamId !== asked.teamId) refuse(-400, '团队与订单不符')
      if (!REPLACEABLE.includes(prescriptionOf(world, tradeId)?.status ?? 'Init'))
        refuse(-409, '该患者已经开过处方了')

      removeRows(prescriptionsIn(world), (row) => row.tradeId === tradeId && row.status === 'Init')
      const id = newId(world, 'prescription')
      const row: StoredPrescription = {
        ...asked,
        id,
        tradeId,
        teamId,
        patientId,
        status: 'Init',
        doctorId: user.id,
        createdAt: Date.now(),
        items: prescriptionItemList.map((item) => ({ ...item, id: newId(world, 'item') })),
      }
      prescriptionsIn(world).push(row)
      const result = {
        ...answer,
        redirectUrl: callBackUrl,
        prescriptionId: id,
        tradeId,
        orderNo: newId(world, 'sign'),
      }
      const shortUrl = signingAddress(world, result, () => (row.signerId = user.id))
      return { data: { id, tradeId, teamId, shortUrl, type: 2 } }
    },

    '/physician/signature/getOneToOneSignUrl': ({ callBackUrl, type, ...answer }, context) => {
      const { world, user } = context
      const row = visible(answer.prescriptionId, context)
      stepOf(user, row)
      if ((locksIn(world).get(row.id) ?? user.id) !== user.id) refuse(-409, '其他药师正在审核该处方')
      locksIn(world).set(row.id, user.id)
      const result = { ...answer, redirectUrl: callBackUrl, orderNo: newId(world, 'sign') }
      return { data: { type, shortUrl: signingAddress(world, result, () => (row.signerId = user.id)) } }
    },

    '/prescription/submit': ({ prescriptionId, orderNo }, context) => {
      const { world, user } = context
      const row = visible(prescriptionId, context)
      const { signed } = stepOf(user, row)
      const isExempt =
        signed === 'Submit' && orderNo === 'kycControl=true' && isSwitchedOn(world, 'kycControl')
      if (row.signerId !== user.id && !isExempt) refuse(-403, '处方尚未签名')
      advance(context, row, signed)

      // The doctor's signature covers the inquiry's outpatient record, too. The last reviewer's signature ends the
      // inquiry.
      const inquiry = requireRow(inquiriesIn(world), row.tradeId)
      inquiry.isRecordSigned = !!inquiry.advice
      if (signed === 'DispensedSign' && inquiry.status === 'Confirm') endInquiry(world, inquiry)
      return {}
    },

    '/prescription/reject': ({ id, rejectReason }, context) => {
      const row = visible(id, context)
      const status = stepOf(context.user, row).refused ?? refuse(-403, '无权审核处方')
      row.rejectReason = rejectReason
      advance(context, row, status)
      return {}
    },

    '/prescription/clearLock': ({ prescriptionId }, { world, user }) => {
      if (locksIn(world).get(prescriptionId) === user.id) locksIn(world).delete(prescriptionId)
      return {}
    },

    '/drug/list': (body) => {
      const keywords = body.query?.keywords ?? ''
      const rows = DRUGS.filter(({ generalName }) => matches(keywords, generalName))
      return { ...paged(body, rows), blackDrugFlag: FORBIDDEN_DRUGS.some((name) => keywords.includes(name)) }
    },

    '/diagnose-record/list': (body, { world }) => {
      const { teamId, patientId } = body.query ?? {}
      const ids = diagnoseRecordsIn(world)
        .filter((row) => row.patientId === patientId && (!teamId || row.teamId === teamId))
        .map(({ diagnoseId }) => diagnoseId)
      const rows = [...new Set(ids.reverse())].map((diagnoseId) => ({
        id: `record-of-${diagnoseId}`,
        diagnoseId,
        diagnose: requireRow(DIAGNOSES, diagnoseId),
      }))
      return paged(body, rows)
    },

    '/diagnose-record/batch-add': ({ diagnoseRecordList }, { world }) => {
      diagnoseRecordsIn(world).push(...diagnoseRecordList)
      return {}
    },
  },
  {
    metaData: () => ({ PrescriptionRefuse: REFUSAL_REASONS }),
    categories: {
      DiseaseCodeICD10: (query) => DIAGNOSES.filter(({ name, code }) => matches(query.name, name, code)),
      DrugFrequency: () => FREQUENCIES,
      DrugDeliveryRoute: () => DELIVERY_ROUTES,
    },
  },
)
