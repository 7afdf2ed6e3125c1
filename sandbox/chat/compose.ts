import dayjs from 'dayjs'
import type { ImMessage } from '@/features/chat/api'
import type { MsgType, QuotableType, TypeDrawnBy, TypeTable } from '@/features/chat/kinds'
import { timeText } from '../seed/dates'
import { patientsIn } from '../seed/patients'
import type { Room } from '../seed/rooms'
import { memberOf } from '../seed/teams'
import { userOf } from '../seed/users'
import { requireRow } from '../serve'
import type { World } from '../world'

export type StoredMessage = ImMessage &
  Required<Pick<ImMessage, 'imChatRoomId' | 'teamId' | 'msgType' | 'createTime' | 'createTimestamps'>>

/** A chat message before `compose` adds what its room and sender give. `from`: a user id, "patient" or "system". */
export type NewMessage = Partial<ImMessage> & { from: string; msgType: MsgType }

/** The word for each kind of message in a preview, as in "[语音]". Where it is empty, only the message's text shows. */
const LABELS: TypeTable<Exclude<QuotableType, TypeDrawnBy<'text'>>, string> = {
  Picture: '图片',
  Voice: '语音',
  File: '文件',
  CallRecord: '通话',
  Notice: '公告通知',
  PatientEducation: '患教',
  Questionnaire: '问卷',
  CommonScale: '量表',
  Scale: '量表',
  PatientInfoEdit: '患者信息录入',
  PatientInfoSubmit: '',
  UploadMedicalRecord: '上传病历',
  MedicalRecordUploadRemind: '上传提醒',
  MedicalRecord: '病历',
  ReportDateEdit: '报告日期',
  ActionCard: '',
  Inquiry: '问诊',
  VideoCommunicate: '视频沟通',
  MedicalAdvice: '门诊病历',
  PrescriptionAdd: '处方-待签名',
  PrescriptionSigned: '处方-待审核',
  PrescriptionAuditPassSign: '处方-初审通过',
  PrescriptionAuditPass: '处方-审核通过',
  PrescriptionAuditReject: '处方-审核拒绝',
  InviteBind: '邀请绑定',
  RecommendMDTInquiry: '推荐MDT问诊',
  RecommendFollowUpServicePack: '随访服务包',
  Recommend1v1Inquiry: '推荐个人诊室',
  AutoReply: 'Orvena回复',
}

function describe({ msgType, content = '', msgExtData }: NewMessage) {
  const label = LABELS[msgType]
  if (!label) return content || '[图片]'
  const isAddress = /^https?:/.test(content)
  return `[${label}]${isAddress ? (msgExtData?.name ?? '') : content}`
}

function sender(world: World, { teamId, patientId }: Room, from: string): Partial<ImMessage> {
  if (from === 'system') return { messageScene: 'SystemMessage' }
  if (from === 'patient') {
    const { id, name, headPic } = requireRow(patientsIn(world), patientId)
    return { senderUserId: `user-of-${id}`, senderRole: 'User', senderName: name, senderHeadPic: headPic }
  }
  const { id, headPic, physician } = userOf(world, from)
  return {
    senderUserId: id,
    senderRole: 'Doctor',
    senderName: physician?.name,
    senderHeadPic: headPic ?? physician?.headImg,
    senderTitle: memberOf(world, teamId, id)?.title || physician?.positionName,
    patientReadStatus: 'Unread',
  }
}

export function compose(world: World, room: Room, draft: NewMessage, id: string, at: number): StoredMessage {
  const { from, ...fields } = draft
  return {
    id,
    imChatRoomId: room.id,
    teamId: room.teamId,
    patientId: room.patientId,
    messageScene: 'SendMessage',
    msgTypeDesc: LABELS[draft.msgType],
    msgDesc: describe(draft),
    notProcessed: draft.msgType === 'Picture' && from === 'patient' && !draft.patientMedicalRawIds,
    ...sender(world, room, from),
    ...fields,
    createTime: timeText(at),
    createTimestamps: at,
  }
}

/** The fields that a message copies from the message that it quotes. */
export function quoting(quoted: ImMessage): Partial<ImMessage> {
  const { id, msgType, content, msgExtData: data, senderName, msgDesc, formRecordId } = quoted
  const line = `${senderName}：${msgType === 'File' ? data?.name : msgDesc?.replaceAll('<br/>', ' ')}`
  return {
    messageScene: 'Reply',
    referenceMessageId: id,
    referenceMessageType: msgType,
    msgExtData: {
      content: line,
      referMessageShowContent: line,
      referenceSenderName: senderName,
      img: msgType === 'Picture' ? content : undefined,
      filePath: msgType === 'File' ? content : undefined,
      formRecordId,
      targetId: data?.targetId,
      prescriptionId: data?.prescriptionId,
      mdtTeamId: data?.mdtCardInfo?.teamId,
      trade: data?.medicalRecordPngOssUrl
        ? { medicalRecordPngOssUrl: data.medicalRecordPngOssUrl }
        : undefined,
    },
  }
}

/** A chat message as the search results contain it. */
export function asHit(message: StoredMessage): StoredMessage {
  const { msgType, msgExtData, content, msgDesc, createTimestamps } = message
  const isSaid = content && !/^https?:\S+$/.test(content)
  const text = msgType === 'File' ? msgExtData?.name : isSaid ? content : msgDesc
  return {
    ...message,
    showContentDesc: text?.replaceAll('<br/>', ' '),
    showPicDateDesc: dayjs(createTimestamps).format('YYYY年M月'),
  }
}
