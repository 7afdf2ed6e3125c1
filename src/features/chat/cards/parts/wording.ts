import type { ImMessage } from '../../api'
import type { MsgType } from '../../kinds'

/** The texts for the events of an inquiry, by message type. Analytics knows the events by the same texts. */
export const EVENT_LABELS: Partial<Record<MsgType, string>> = {
  InquiryStart: '问诊开始',
  InquiryEnd: '问诊结束',
  InquiryMpCancel: '本次问诊已取消',
  PrescriptionAdd: '开处方',
  PrescriptionAuditPass: '处方审核通过',
  PrescriptionAuditReject: '处方审核拒绝',
  PrescriptionAuditPassSign: '初审药师审核通过',
  VideoCommunicate: '视频沟通',
  InviteBind: '邀请绑定',
}

export function systemLine({ content, msgType = 'System' }: ImMessage) {
  return content || EVENT_LABELS[msgType === 'InquiryCancel' ? 'InquiryMpCancel' : msgType] || '系统消息'
}

/** The grey line under the title of a card that asks the patient to do something, by message type. */
export const TASK_NOTES: Partial<Record<MsgType, string>> = {
  PatientInfoEdit: '便于评估治疗方案',
  UploadMedicalRecord: '住院小结、门诊病历、检查报告',
}

export function taskTitle({ msgType, content = '', senderRole }: ImMessage) {
  const form = `${senderRole === 'User' ? '已' : '请'}填写《${content}》`
  if (msgType === 'Scale') return `${form}症状问询`
  return msgType === 'Questionnaire' || msgType === 'CommonScale' ? form : content
}
