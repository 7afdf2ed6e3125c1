import type { ConsultationDoctor, MdtOrder, MdtStatus, ReportDraft, ReportState } from '@/features/orders/api'
import { htmlPage } from '../engine/html'
import { patientView } from '../patients'
import {
  CONSULTATION,
  consultationsIn,
  type Consultant,
  type StoredConsultation,
} from '../seed/consultations'
import { HOUR, timeOf } from '../seed/dates'
import { reportSheet } from '../seed/pictures'
import { teamsIn, teamsOf } from '../seed/teams'
import { physicianOf } from '../seed/users'
import { control, requireRow, paged, refuse, serve, type Context } from '../serve'
import { signingAddress } from '../signing'
import { push } from '../socket'
import type { World } from '../world'
import { dayParts, ownOrder, ownOrders, yuan } from './order'

const STATUS_TEXTS: Record<MdtStatus, string> = {
  ToBeServered: '待服务',
  ToBeServeredShowButton: '待服务',
  InServer: '服务中',
  WaitFillInReport: '待完成报告',
  Completed: '已完成',
  CompletedAndCustomCancelled: '已退款',
  CustomCancelled: '已取消',
  Cancel: '已取消',
}

const seatOf = (order: StoredConsultation, userId: string) =>
  order.doctors.find((seat) => seat.userId === userId)

export const inMdtTeam = ({ world, user }: Context) =>
  teamsOf(world, user.id).some(({ teamType }) => teamType === 'Consultation')

function reportState(order: StoredConsultation, seat: Consultant): ReportState | undefined {
  const { doctors } = order
  if (order.isGenerated) {
    if (!seat.signedAt) return 'ReportToBeSigned'
    return doctors.every(({ signedAt }) => signedAt) ? 'ReportCompleted' : 'ReportOtherToBeSigned'
  }
  if (order.status !== 'WaitFillInReport') return undefined
  if (!seat.isLead) return seat.opinion ? 'OpinionAlreadyFilled' : 'OpinionToBeFilled'
  return doctors.every(({ isLead, opinion }) => isLead || opinion)
    ? 'ReportToBeFilled'
    : 'OpinionOtherToBeFilled'
}

function doctorView(world: World, seat: Consultant): ConsultationDoctor {
  const { name, positionName, careSiteName, departmentName } = physicianOf(world, seat.userId) ?? {}
  return {
    name,
    positionName,
    careSiteName,
    departmentName,
    isAdminUser: seat.isLead,
    consultationOpinion: seat.opinion,
    consultationOpinionCompleteTime: timeOf(seat.opinionAt),
    esignStatus: !!seat.signedAt,
    completeTime: timeOf(seat.signedAt),
  }
}

export function consultationView(world: World, order: StoredConsultation, userId: string): MdtOrder {
  const { id, status, teamId, patientId } = order
  const seat = seatOf(order, userId)
  const state = seat && reportState(order, seat)
  const patient = patientView(world, patientId)
  const recommender = physicianOf(world, order.recommenderId) ?? {}
  const [receptionTime, receptionTimeDayOfWeek, receptionTimeHour] = dayParts(order.startsAt)
  const attendingMeetingCode = order.number.slice(-9)
  const attendingMeetingUrl = `${world.origin}/view/consultation.html?code=${attendingMeetingCode}`
  return {
    id,
    mdtTrade: {
      tradeId: id,
      tradeStatus: status,
      tradeStatusDesc: STATUS_TEXTS[status],
      receptionInfo: {
        receptionTime,
        receptionTimeDayOfWeek,
        receptionTimeHour,
        attendingMeetingCode,
        attendingMeetingUrl,
        receptionTimeEndHour: dayParts(order.startsAt + HOUR)[2],
        receptionTypeDesc: '线上视频会诊',
        servicePriceYuan: yuan(order.fee),
        personalReceptionAmountYuan: yuan(seat?.share),
        tradeStatus: status,
        isSHowEnterMeetingButton: status === 'InServer',
        meetingCopyInfo: `会议时间：${receptionTime} ${receptionTimeHour}\\n会议号：${attendingMeetingCode}`,
        reportOperate: state ? [state] : [],
      },
      receptionPatientInfo: {
        patientId,
        patientName: patient.name,
        sex: patient.sexDesc,
        age: patient.age,
        diseaseDescription: order.description,
        recommendedPhysicianUserName: recommender.name,
        recommendedPhysicianPositionName: recommender.positionName,
        recommendedPhysicianCareSiteName: recommender.careSiteName,
        recommendedPhysicianDepartmentName: recommender.departmentName,
      },
      mdtTeamInfo: {
        teamId,
        teamName: requireRow(teamsIn(world), teamId).teamName,
        weatherInCurrentTeam: !!seat,
        currentIsTeamAdmin: !!seat?.isLead,
        tradeTeamUser: order.doctors.map((doctor) => doctorView(world, doctor)),
      },
      paymentInfo: {
        outTradeNo: order.number,
        paymentCreateTime: timeOf(order.paidAt - 60_000),
        paymentCompleteTime: timeOf(order.paidAt),
        completeTime: timeOf(order.endedAt),
        cancelTime: timeOf(order.cancelledAt),
      },
    },
  }
}

const reportPages = (world: World, { report, doctors }: StoredConsultation) => [
  reportSheet(world, '多学科会诊报告', [
    `现病史：${report.presentIllness}`,
    `既往史：${report.treatmentProcess}`,
    `检查检验：${report.inspection}`,
    `当前诊断：${report.diagnosis}`,
    `当前治疗方案：${report.treatmentPlan}`,
    `会诊诊断：${report.consultationDiagnosis}`,
    `会诊治疗方案：${report.consultationTreatmentPlan}`,
  ]),
  reportSheet(
    world,
    '专家意见与签名',
    doctors.flatMap(({ userId, opinion, signedAt }) => [
      `${physicianOf(world, userId)?.name}（${signedAt ? '已签署' : '未签署'}）`,
      opinion ?? '',
    ]),
  ),
]

function announce(
  world: World,
  order: StoredConsultation,
  sendUserId: string,
  deed: string,
  fromPlatform = 'APP',
) {
  const showContent = `${physicianOf(world, sendUserId)?.name}${deed}`
  push(
    world,
    order.doctors.map(({ userId }) => userId),
    'DiagnosisReport',
    {
      tradeId: order.id,
      fromPlatform,
      diagnosisReportCommandContentModel: { sendUserId, showContent },
    },
  )
}

/** This doctor's part of the consultation. Refuses the call unless its report is in one of these states. */
function seatFor(order: StoredConsultation, userId: string, ...states: ReportState[]) {
  const seat = seatOf(order, userId) ?? refuse(-403, '您不是本次会诊的医生')
  const state = reportState(order, seat)
  return state && states.includes(state) ? seat : refuse(-409, '会诊报告的状态已变化，请刷新后重试')
}

function giveOpinion(world: World, order: StoredConsultation, userId: string, opinion: string) {
  if (!opinion.trim()) refuse(-400, '请填写会诊意见')
  Object.assign(seatFor(order, userId, 'OpinionToBeFilled'), { opinion, opinionAt: Date.now() })
  announce(world, order, userId, '填写了会诊意见')
}

function sign(world: World, order: StoredConsultation, userId: string) {
  const seat = seatOf(order, userId)
  if (!seat || seat.signedAt || !order.isGenerated) return
  seat.signedAt = Date.now()
  if (order.doctors.every(({ signedAt }) => signedAt))
    Object.assign(order, { status: 'Completed', endedAt: Date.now() })
  announce(world, order, userId, '签署了会诊报告')
}

const orderOf = (id: string, context: Context) => ownOrder(consultationsIn(context.world), id, context)

function saveReport(draft: ReportDraft, context: Context, ...states: ReportState[]) {
  const { tradeId, consultationOpinion: _opinion, ...report } = draft
  const order = orderOf(tradeId, context)
  seatFor(order, context.user.id, ...states)
  return Object.assign(order, { report, isLocked: true })
}

export const consultations = serve(
  {
    '/trade/mdt/list': (body, context) => {
      const { world, user } = context
      const statuses = body.query?.tradeStatus
      const rows = ownOrders(consultationsIn(world), context)
        .filter(({ status }) => !statuses || statuses.includes(status))
        .map((order) => consultationView(world, order, user.id))
      return { ...paged(body, rows), weatherInMdtTeam: inMdtTeam(context) }
    },
    '/trade/mdt/detail': ({ query: { tradeId } }, context) => {
      const { world, user } = context
      const order = requireRow(consultationsIn(world), tradeId)
      // A doctor who recommended the clinic to the patient may read the consultation, too.
      if (order.recommenderId !== user.id) orderOf(tradeId, context)
      return { data: consultationView(world, order, user.id) }
    },
    '/tradeDiagnosisReport/mdt/query': ({ tradeId }, context) => {
      const { world, user } = context
      const order = orderOf(tradeId, context)
      const seat = seatOf(order, user.id)
      const fileOf = () => ({
        pngOssUrls: reportPages(world, order),
        signed: !!seat?.signedAt,
        signedUrl: seat && signingAddress(world, {}, () => sign(world, order, user.id)),
      })
      return {
        data: {
          ...order.report,
          tradeId,
          patientId: order.patientId,
          teamId: order.teamId,
          consultationOpinion: seat?.opinion,
          tradeTeamUserModels: order.doctors.map((doctor) => doctorView(world, doctor)),
          reportInfo: order.isGenerated ? fileOf() : { pngOssUrls: [] },
        },
      }
    },
    '/trade/saveMdtConsultationOpinion': ({ tradeId, consultationOpinion }, context) => {
      giveOpinion(context.world, orderOf(tradeId, context), context.user.id, consultationOpinion)
      return {}
    },
    '/tradeDiagnosisReport/mdt/saveOrUpdate': (draft, context) => {
      const order = saveReport(draft, context, 'ReportToBeFilled', 'OpinionOtherToBeFilled')
      announce(context.world, order, context.user.id, '修改了会诊报告')
      return {}
    },
    '/tradeDiagnosisReport/mdt/generateReport': (draft, context) => {
      const order = saveReport(draft, context, 'ReportToBeFilled')
      order.isGenerated = true
      announce(context.world, order, context.user.id, '生成了会诊报告')
      return {}
    },
    '/tradeDiagnosisReport/mdt/clear': ({ tradeId }, context) => {
      orderOf(tradeId, context).isLocked = false
      return {}
    },
  },
  {
    title: 'MDT 会诊',
    metaData: (world) => ({
      MdtConfig: { isTencentMeeting: true, appLink: `${world.origin}/view/consultation.html` },
    }),
    pages: {
      '/view/consultation.html': () =>
        htmlPage('会诊', '<h1>会诊会议</h1><p>在手机上，这里会打开会议应用。</p>'),
    },
    controls: {
      giveOpinion: control(
        '会诊医生填写意见',
        { tradeId: CONSULTATION.opinions as string, user: 'colleague-1', text: '同意局部治疗。' },
        ({ tradeId, user, text }, world) =>
          giveOpinion(world, requireRow(consultationsIn(world), tradeId), user, text),
      ),
      editReport: control(
        '领衔医生在电脑上修改当前诊断',
        { tradeId: CONSULTATION.joined as string, text: '结肠腺癌肝、肺转移，IV 期' },
        ({ tradeId, text }, world) => {
          const order = requireRow(consultationsIn(world), tradeId)
          if (order.isLocked) refuse(-409, '报告正在手机上编辑')
          order.report.diagnosis = text
          announce(world, order, order.doctors[0]?.userId ?? '', '修改了会诊报告', 'PC')
        },
      ),
      signReport: control(
        '会诊医生签署报告',
        { tradeId: CONSULTATION.signing as string, user: 'colleague-3' },
        ({ tradeId, user }, world) => sign(world, requireRow(consultationsIn(world), tradeId), user),
      ),
    },
  },
)
