import type { InquiryStatus, Trade } from '@/features/orders/api'
import { patientView } from '../patients'
import { DAY, timeOf } from '../seed/dates'
import { illnessOf, inquiriesIn, type StoredInquiry } from '../seed/inquiries'
import { PATIENT, patientsIn } from '../seed/patients'
import { reportSheet } from '../seed/pictures'
import { prescriptionOf, prescriptionView } from '../seed/prescriptions'
import { roomOf } from '../seed/rooms'
import { leadOf, teamsIn } from '../seed/teams'
import { userOf } from '../seed/users'
import { control, requireRow, paged, refuse, serve } from '../serve'
import { signingAddress } from '../signing'
import { newId, type World } from '../world'
import { dayParts, feesOf, ownOrder, ownOrders, secondsUntil } from './order'

const STATUS_TEXTS: Record<InquiryStatus, string> = {
  Init: '待接诊',
  Confirm: '问诊中',
  DoctorComplete: '已完成',
  InquiryEnd: '已结束',
  Cancel: '已取消',
  AutoCancel: '已超时取消',
}

const PRESCRIPTION_TEXTS: Record<string, string | undefined> = {
  Init: '待签名',
  Submit: '待审核',
  AuditPassSign: '初审药师审核通过',
  AuditReject: '审核拒绝',
  DispenseReject: '审核拒绝',
  DispensedSign: '审核通过',
}

const OPEN: InquiryStatus[] = ['Init', 'Confirm']
const ROUNDS_NEEDED = 5

/** Callbacks for each change of an inquiry's status, and for its fifth round. The chat pushes its own. */
export const inquiryWatchers: ((inquiry: StoredInquiry, world: World) => void)[] = []

function change(world: World, inquiry: StoredInquiry, changes: Partial<StoredInquiry>) {
  Object.assign(inquiry, changes)
  for (const watch of inquiryWatchers) watch(inquiry, world)
}

/** A chat's latest inquiry in one of the statuses. */
export const inquiryOfChat = (world: World, teamId?: string, patientId?: string, statuses = OPEN) =>
  inquiriesIn(world)
    .filter((row) => row.teamId === teamId && row.patientId === patientId && statuses.includes(row.status))
    .sort((a, b) => b.paidAt - a.paidAt)[0]

/** Counts a doctor's reply in a chat. The first reply accepts the inquiry, the fifth allows the outpatient record. */
export function countInquiryReply(world: World, teamId?: string, patientId?: string) {
  const inquiry = inquiryOfChat(world, teamId, patientId)
  if (!inquiry) return
  inquiry.rounds += 1
  if (inquiry.status === 'Init') change(world, inquiry, { status: 'Confirm', confirmedAt: Date.now() })
  else if (inquiry.rounds === ROUNDS_NEEDED) change(world, inquiry, {})
}

function recordPicture(world: World, { advice = {}, patientId }: StoredInquiry) {
  const { name, sexDesc, age } = patientView(world, patientId)
  return reportSheet(world, '门诊病历', [
    `姓名：${name}，${sexDesc ?? '未知'}，${age ?? '--'}岁`,
    `主诉：${advice.chiefComplaint}`,
    `现病史：${advice.presentHistory}`,
    `既往史：${advice.pastHistory}`,
    `过敏史：${advice.allergicHistory}`,
    `家族史：${advice.pastMedicalHistory}`,
    `诊断：${advice.diagnosisNames?.join('、')}`,
    `治疗意见：${advice.dispose}`,
  ])
}

export function inquiryView(world: World, inquiry: StoredInquiry): Trade {
  const { id, status, teamId, patientId, description, confirmedAt, endedAt, cancelledAt, paidAt } = inquiry
  const { name, sex, sexDesc, age, headPic } = patientView(world, patientId)
  const prescription = prescriptionOf(world, id)
  const changedAt = cancelledAt ?? endedAt ?? confirmedAt ?? paidAt
  const [showDate, showDateDayOfWeek, showDateHour] = dayParts(changedAt)
  return {
    id,
    status,
    teamId,
    patientId,
    showDate,
    showDateDayOfWeek,
    showDateHour,
    prescription: prescription && prescriptionView(prescription),
    ...description,
    ...feesOf(inquiry),
    type: 'Inquiry',
    outTradeNo: inquiry.number,
    statusDesc: STATUS_TEXTS[status],
    patientInfo: { name, sex, sexDesc, age, headPic },
    patientMedicalAdvice: description,
    diseaseDescription: description.chiefComplaint,
    physicianDepartmentName: userOf(world, leadOf(world, teamId)?.userId).physician?.departmentName,
    extData: JSON.stringify(inquiry.advice ?? description),
    createTime: timeOf(paidAt - 60_000),
    paymentCompleteTime: timeOf(paidAt),
    confirmDate: timeOf(confirmedAt),
    endDate: timeOf(endedAt),
    cancelTime: timeOf(cancelledAt),
    cancelReason: inquiry.cancelReason,
    updateTime: timeOf(changedAt),
    predictEndTime: status === 'Confirm' && !prescription ? secondsUntil(changedAt + DAY) : 0,
    fiveRounds: inquiry.rounds >= ROUNDS_NEEDED,
    physicianMedicalAdvice: inquiry.advice,
    medicalRecordPngOssUrl: inquiry.isRecordSigned ? recordPicture(world, inquiry) : undefined,
    prescribe: !!prescription && prescription.status !== 'Init',
    showStatusDesc: PRESCRIPTION_TEXTS[prescription?.status ?? ''],
  }
}

export const requireRunning = (inquiry: StoredInquiry) =>
  inquiry.status === 'Confirm' ? inquiry : refuse(-409, inquiry.status === 'Init' ? '请先接诊' : '问诊已结束')

export const endInquiry = (world: World, inquiry: StoredInquiry) =>
  change(world, requireRunning(inquiry), {
    status: 'DoctorComplete',
    endedAt: Date.now(),
    isRecordSigned: !!inquiry.advice,
  })

function placeInquiry(world: World, patientId: string, doctor: string) {
  const teamId = userOf(world, doctor).userReception?.inquiryTeamId
  const clinic = teamsIn(world).find(({ id }) => id === teamId)
  if (!teamId || !clinic?.receiptInquiry) refuse(-409, '该医生未开启个人问诊')
  requireRow(patientsIn(world), patientId)
  if (inquiryOfChat(world, teamId, patientId)) refuse(-409, '该患者已有进行中的问诊')
  roomOf(world, teamId, patientId)
  const inquiry: StoredInquiry = {
    id: newId(world, 'inquiry'),
    number: `WZ${Date.now()}`,
    teamId,
    patientId,
    fee: 100 * (clinic.receiptInquiryAmountYuan ?? 0),
    status: 'Init',
    paidAt: Date.now(),
    rounds: 0,
    description: illnessOf(world, patientId),
  }
  inquiriesIn(world).push(inquiry)
  change(world, inquiry, {})
  return inquiry.id
}

export const inquiries = serve(
  {
    '/trade/list': (body, context) => {
      const { status, teamId } = body.query ?? {}
      const rows = ownOrders(inquiriesIn(context.world), context).filter(
        (row) => (!status || row.status === status) && (!teamId || row.teamId === teamId),
      )
      return paged(
        body,
        rows.map((row) => inquiryView(context.world, row)),
      )
    },
    '/trade/get': ({ id }, context) => ({
      data: inquiryView(context.world, ownOrder(inquiriesIn(context.world), id, context)),
    }),
    '/trade/get-by-patient': ({ teamId, patientId, statusList }, { world }) => {
      const inquiry = inquiryOfChat(world, teamId, patientId, statusList)
      return { data: inquiry && inquiryView(world, inquiry) }
    },
    '/trade/inquiry-message/get': ({ tradeId }, context) => ({
      data: ownOrder(inquiriesIn(context.world), tradeId, context).description,
    }),
    '/trade/updateDocAdvice': ({ medicalAdvice, callBackUrl, ...answer }, context) => {
      const inquiry = requireRunning(ownOrder(inquiriesIn(context.world), answer.tradeId, context))
      inquiry.advice = medicalAdvice
      const shortUrl = signingAddress(context.world, { ...answer, redirectUrl: callBackUrl })
      return { data: { shortUrl, type: 1, teamId: inquiry.teamId } }
    },
    '/trade/inquiry/end': ({ tradeId }, context) => {
      endInquiry(context.world, ownOrder(inquiriesIn(context.world), tradeId, context))
      return {}
    },
  },
  {
    title: '个人问诊',
    controls: {
      placeInquiry: control(
        '患者发起问诊',
        { patientId: PATIENT.breast as string, doctor: 'doctor' },
        ({ patientId, doctor }, world) => placeInquiry(world, patientId, doctor),
      ),
      cancelInquiry: control('患者取消问诊', { tradeId: 'inquiry-waiting' }, ({ tradeId }, world) =>
        change(world, requireRow(inquiriesIn(world), tradeId), {
          status: 'Cancel',
          cancelledAt: Date.now(),
          cancelReason: '患者主动取消',
        }),
      ),
    },
  },
)
