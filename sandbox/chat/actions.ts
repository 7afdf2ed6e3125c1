// What a doctor does from a chat, apart from writing in it.
import type { PatientUser } from '@/features/chat/input/api'
import { afterUpload } from '../records'
import { requirePatient, requireRight } from '../rights'
import { timeText } from '../seed/dates'
import { messageOf } from '../seed/messages'
import { patientsIn } from '../seed/patients'
import { recordsIn } from '../seed/records'
import { field, heading } from '../seed/records/nodes'
import { draft } from '../seed/records/record'
import { roomOf } from '../seed/rooms'
import { memberIdsOf } from '../seed/teams'
import { requireRow, serve } from '../serve'
import { newId, type World } from '../world'
import { postMessage } from './post'
import { ownRoom } from './rooms'

const RELAY_NUMBER = '17000000000'

const NOT_PROCESSED_REASONS = [
  { value: 'Unrelated', name: '与病情无关' },
  { value: 'Unreadable', name: '图片模糊或不完整' },
  { value: 'Repeated', name: '重复上传' },
  { value: 'OtherInstructions', name: '其他说明' },
]

const masked = (phone = '') => `${phone.slice(0, 3)}****${phone.slice(7)}`

function usersOf(world: World, patientId?: string): PatientUser[] {
  const patient = requireRow(patientsIn(world), patientId)
  const phoneNo = masked(patient.phoneNo)
  const emergencyContactNumber = patient.emergencyContactNumber && masked(patient.emergencyContactNumber)
  const curPatient = { ...patient, phoneNo, phoneNoCipher: `cipher-of-${patient.id}`, emergencyContactNumber }
  return [{ id: `user-of-${patient.id}`, encryptPhoneNo: phoneNo, curPatient }]
}

afterUpload.push(({ id, attachment = [] }, world) => {
  for (const { imMessageId } of attachment) {
    if (!imMessageId) continue
    const message = messageOf(world, imMessageId)
    message.patientMedicalRawIds = [...(message.patientMedicalRawIds ?? []), id]
    if (message.msgType === 'Picture')
      Object.assign(message, { notProcessed: false, handleTypesDesc: ['已录入'] })
  }
})

// The sandbox cannot read, so the record made from extracted messages holds their words and pictures as they are.
afterUpload.push(({ id, patientId, medicalSource, attachment = [] }, world) => {
  if (medicalSource !== 'ImExtract' || !patientId) return
  const words = attachment.flatMap(({ type, content }) => (type === 'Text' ? field('患者描述', content) : []))
  const pictures = attachment.filter(({ picture }) => picture)
  const seen = pictures.length ? [field('图片', `${pictures.length}张，见原始图片`)] : []
  const record = draft('Inspect', 0, heading('聊天摘录', ...words, ...seen), {
    createTime: timeText(),
    attachment: JSON.stringify(pictures),
  })
  recordsIn(world).push({ ...record, id: newId(world, 'record'), patientId, medicalRawId: id })
})

export const chatActions = serve(
  {
    '/patient/user/list': ({ patientId }, { world }) => ({ list: usersOf(world, patientId) }),

    // The sandbox has no telephone exchange, so a phone call to the patient is on record as soon as it is asked for.
    '/patient/temp-phone-get': ({ chatroomId, patientUserId, callUserType }, context) => {
      const room = ownRoom(context, chatroomId)
      const { curPatient } = requireRow(usersOf(context.world, room.patientId), patientUserId)
      const called = callUserType === 'Emergency' ? curPatient?.emergencyContactNumber : curPatient?.phoneNo
      const msgExtData = { patientPhoneMask: called?.slice(-4), durationStr: '00:00' }
      postMessage(context.world, room, { from: context.user.id, msgType: 'CallRecord', msgExtData })
      return { tempPhoneNo: RELAY_NUMBER }
    },

    '/ae-report/add': ({ model }, context) => {
      ownRoom(context, roomOf(context.world, model.teamId, model.patientId).id)
      return {}
    },

    '/im-message/isNotProcessed': ({ id }, { world }) => ({
      data: !messageOf(world, id).patientMedicalRawIds?.length,
    }),

    '/im-message/appendHandleType': ({ imChatRoomId, imMessageIds }, context) => {
      requireRight(context, ownRoom(context, imChatRoomId).teamId, 'IntoTask')
      const mark = { notProcessed: false, handleTypesDesc: ['不处理'] }
      for (const id of imMessageIds) Object.assign(messageOf(context.world, id), mark)
      return {}
    },

    '/im/supervisorSetting/update': ({ imChatroomId, isAllMemberSupervisor, supervisorUserIds }, context) => {
      const { world } = context
      const room = ownRoom(context, imChatroomId)
      requireRight(context, room.teamId, 'PhysicTransfer', '您没有权限')
      const teamPatient = requirePatient(world, room.teamId, room.patientId)
      Object.assign(teamPatient, {
        isAllMemberSupervisor,
        supervisorUserIds: isAllMemberSupervisor ? memberIdsOf(world, room.teamId) : supervisorUserIds,
      })
      return {}
    },
  },
  { metaData: () => ({ TaskNotProcessed: NOT_PROCESSED_REASONS }) },
)
