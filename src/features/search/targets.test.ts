import { expect, it } from 'vitest'
import type { ImMessage } from '@/features/chat/api'
import type { MessageSearchHit } from './api'
import { cardAddress, hitAddress } from './targets'

const room: MessageSearchHit = {
  itemType: 'Im',
  matchCunt: 3,
  matchMessageId: 'm9',
  firstMessageId: 'm1',
  imChatroomModel: { id: 'r', teamId: 't', patientId: 'p', patientName: 'N' },
}
const group = (messageType: string, matchCunt: number, message: object = {}): MessageSearchHit => ({
  itemType: 'Group',
  matchMessageType: messageType,
  matchCunt,
  msgCategoryGroup: 'g',
  messageModel: { messageType, ...message },
})
const TERMS = 'keywords=k&msgCategoryGroup=g&createDate='

it.each([
  ['text', { ...room, matchCunt: 1 }, '/pages/inquiry/index?team_id=t&patient_id=p&lastId=m9'],
  ['date', room, '/pages/inquiry/index?team_id=t&patient_id=p&lastId=m1'],
  [
    'file',
    room,
    '/pages/search/search-im-common?searchType=file&source=list&imChatRoomId=r&msgCategoryGroup=&date=&keywords=k',
  ],
  ['text', group('PatientBind', 1), `/pages/patient/request-list?${TERMS}`],
  ['text', group('ProjectAudit', 1), `/pages/message/sys?messageType=ProjectAudit&${TERMS}`],
  ['text', group('Transfer', 2), `/pages/message/sys?messageType=Transfer&${TERMS}&allTeam=0`],
  ['text', group('MdtSystem', 2), '/pages/message/sys?messageType=MdtSystem'],
  ['text', group('SystemPhysician', 1, { h5LinkUrl: 'a?b', pushLinkUrl: '/x' }), '/pages/webview?src=a%3Fb'],
  [
    'text',
    group('TeamPatientTransfer', 1, { msgExtData: { TransferAuditMsg: 'Submit', TransferId: '7' } }),
    '/pages/team/transfer/transfer-request?current=1&transferId=7',
  ],
  ['text', group('Certification', 1, { msgExtData: { originType: 'PhysicianAuditReject' } }), undefined],
  ['text', group('SharePlan', 1), undefined],
  ['text', group('Unknown', 2), undefined],
])('leads from a hit of the %s search (%#)', async (searchType, hit, address) => {
  expect(await hitAddress(hit, { keywords: 'k', searchType, allTeam: false })).toBe(address)
})

it.each<[Partial<ImMessage>, string | undefined]>([
  [
    { msgType: 'Scale', imTaskStatus: 'Done', formRecordId: 'f' },
    '/pages/management-plan/scale-record-detail?id=f&imMessageId=m',
  ],
  [{ msgType: 'Scale', imTaskStatus: 'Expired' }, undefined],
  [{ msgType: 'PatientInfoEdit' }, '/pages/patient/info?id=p&tabIndex=1'],
  [
    { msgType: 'PrescriptionAdd', msgExtData: { prescriptionId: 'x' } },
    '/pages/inquiry/add-prescription?prescriptionId=x',
  ],
  [{ msgType: 'Text' }, '/pages/inquiry/index?patient_id=p&lastId=m'],
])('leads from the card %j', (card, address) =>
  expect(cardAddress({ id: 'm', patientId: 'p', ...card })).toBe(address),
)
