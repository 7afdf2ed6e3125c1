import type { MetaData } from '@/common/server/metaData'
import type { Loader } from '@/composables/useLoader'
import type { Screen } from '@/composables/useScreen'
import { openOutside } from '@/platform/appLinks'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import type { ConsultationDoctor, MdtTrade, ReportState } from '../api'
import { ageText, copyText, joinText, numberRow, type OrderAction, withoutEmpty, row, timeRow } from '../rows'
import { isCancelled, wasCompleted } from '../stage'

export type MdtConfig = MetaData['MdtConfig']

export const NO_RECOMMENDER = '患者主动发起问诊'

export const hasAnyState = (states: ReportState[] | undefined, ...wanted: ReportState[]) =>
  wanted.some((state) => states?.includes(state))

export const isSigning = (states?: ReportState[]) =>
  hasAnyState(states, 'ReportToBeSigned', 'ReportOtherToBeSigned')

export const awaitsOtherOpinions = (states?: ReportState[]) =>
  hasAnyState(states, 'OpinionOtherToBeFilled', 'OpinionAlreadyFilled')

export function reportTip(states?: ReportState[]) {
  if (hasAnyState(states, 'OpinionToBeFilled')) return '请于今日23:59前填写会诊意见'
  if (hasAnyState(states, 'ReportToBeFilled')) return '请于今日23:59前填写会诊报告'
  if (isSigning(states)) return '请耐心等待团队其他医生签字确认'
  return awaitsOtherOpinions(states) ? '等待所有医生填写后生成会诊报告' : undefined
}

/** The buttons of an MDT order that lead to its consultation report. A card leaves out the disabled ones. */
export function reportActions({ tradeId, receptionInfo, mdtTeamInfo }: MdtTrade) {
  const has = (...wanted: ReportState[]) => hasAnyState(receptionInfo?.reportOperate, ...wanted)
  const currentIsTeamAdmin = mdtTeamInfo?.currentIsTeamAdmin ? 1 : 0
  const step = (text: string, fillInType: ReportState, look?: Partial<OrderAction>): OrderAction => ({
    text,
    to: linkTo('pages/order/diagnosticReport', { tradeId, fillInType, currentIsTeamAdmin }),
    ...look,
  })
  return withoutEmpty(
    has('OpinionToBeFilled') && step('填写会诊意见', 'OpinionToBeFilled'),
    has('ReportToBeFilled', 'OpinionOtherToBeFilled') &&
      step('填写会诊报告', 'ReportToBeFilled', { disabled: has('OpinionOtherToBeFilled') }),
    has('OpinionAlreadyFilled') && step('会诊报告生成中', 'OpinionAlreadyFilled', { disabled: true }),
    has('ReportToBeSigned') && step('签署会诊报告', 'ReportToBeSigned'),
    has('ReportOtherToBeSigned', 'ReportCompleted') &&
      step('查看会诊报告', 'ReportOtherToBeSigned', { kind: 'plain' }),
  )
}

const meets = ({ tradeStatus }: MdtTrade) => tradeStatus === 'ToBeServered' || tradeStatus === 'InServer'

export function meetingAction(
  order: MdtTrade,
  config: Loader<MdtConfig>,
  screen: Pick<Screen, 'ask' | 'goOut'>,
) {
  async function run() {
    const known = config.data || (await config.reload())
    if (!known) return msg('会议信息加载失败，请重试')
    const { isTencentMeeting, appLink } = known
    const content = '请根据医助发您的腾讯会议号，通过腾讯会议参会'
    if (!isTencentMeeting && !(await screen.ask({ content }))) return
    const link = isTencentMeeting ? order.receptionInfo?.attendingMeetingUrl : appLink
    screen.goOut(() => openOutside(link ?? '') || msg('暂无会议链接'))
  }
  return meets(order) && { text: '进入问诊', run }
}

export function meetingRow(order: MdtTrade, { isTencentMeeting }: MdtConfig) {
  const { tradeStatus, isSHowEnterMeetingButton, meetingCopyInfo, attendingMeetingCode } =
    order.receptionInfo ?? {}
  if (!isTencentMeeting) return row('参会方式', '#腾讯会议')
  if (tradeStatus === 'ToBeServered' || (meets(order) && isSHowEnterMeetingButton))
    return row('参会方式', '腾讯会议', {
      links: [{ text: '复制会议信息', run: () => copyText(meetingCopyInfo) }],
    })
  return row('参会方式', `#腾讯会议：${attendingMeetingCode ?? ''}`)
}

export const receptionTimeOf = ({ receptionInfo: at }: MdtTrade) =>
  `接诊时间：${joinText(' ', at?.receptionTime, at?.receptionTimeDayOfWeek, at?.receptionTimeHour)}`

export function patientOf({ receptionPatientInfo: patient }: MdtTrade) {
  return { patientName: patient?.patientName, sexDesc: patient?.sex, age: patient?.age }
}

export const patientLine = ({ receptionPatientInfo: patient }: MdtTrade) =>
  joinText('｜', patient?.patientName, patient?.sex, ageText(patient?.age))

export const patientLink = ({ receptionPatientInfo, mdtTeamInfo }: MdtTrade) =>
  linkTo('pages/patient/detail', {
    patientId: receptionPatientInfo?.patientId,
    teamId: mdtTeamInfo?.teamId,
    source: 'order',
  })

export function doctorText({ name, positionName, careSiteName, departmentName }: ConsultationDoctor = {}) {
  const place = joinText(' ', careSiteName, departmentName)
  return name && joinText('', name, positionName, place && `(${place})`)
}

export const recommenderOf = ({ receptionPatientInfo: patient }: MdtTrade): ConsultationDoctor => ({
  name: patient?.recommendedPhysicianUserName,
  positionName: patient?.recommendedPhysicianPositionName,
  careSiteName: patient?.recommendedPhysicianCareSiteName,
  departmentName: patient?.recommendedPhysicianDepartmentName,
})

export const mdtOrderRows = ({ tradeStatus, paymentInfo = {} }: MdtTrade) =>
  withoutEmpty(
    numberRow(paymentInfo.outTradeNo),
    timeRow('创建时间', paymentInfo.paymentCreateTime),
    timeRow('付款时间', paymentInfo.paymentCompleteTime),
    wasCompleted(tradeStatus) && timeRow('完成时间', paymentInfo.completeTime),
    isCancelled(tradeStatus) && timeRow('取消时间', paymentInfo.cancelTime),
  )
