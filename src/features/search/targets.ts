import type { ImMessage } from '@/features/chat/api'
import { kindOf } from '@/features/chat/kinds'
import { taskAddress } from '@/features/chat/messages/targets'
import { isKnownKind, trackListOpening } from '@/features/messages/kinds'
import { addressOf, type Address } from '@/features/messages/system/addresses'
import { linkTo } from '@/urls/links'
import type { MessageSearchHit } from './api'

/** The search by which a message was found. */
export interface Search {
  keywords: string
  /** What was searched for: "text", or a kind such as "file". */
  searchType?: string
  createDate?: string
  allTeam: boolean
}

export const roomAddress = (room: { teamId?: string; patientId?: string } | undefined, lastId = '') =>
  linkTo('pages/inquiry/index', { team_id: room?.teamId, patient_id: room?.patientId, lastId })

const isSeveral = ({ matchCunt = 0 }: MessageSearchHit) => matchCunt > 1

function roomHitAddress(
  hit: MessageSearchHit,
  { keywords, searchType, createDate = '' }: Search,
): string | undefined {
  const { imChatroomModel: room, msgCategoryGroup = '' } = hit
  if (!isSeveral(hit)) return roomAddress(room, hit.matchMessageId)
  const imChatRoomId = room?.id
  switch (searchType) {
    case 'text':
      return linkTo('pages/search/search-list-text', { imChatRoomId, keywords, msgCategoryGroup })
    case 'date':
      return roomAddress(room, hit.firstMessageId)
    case 'file':
    case 'link':
    case 'group':
      return linkTo('pages/search/search-im-common', {
        searchType,
        source: 'list',
        imChatRoomId,
        msgCategoryGroup,
        date: createDate,
        keywords,
      })
  }
}

/** The kinds of system message that open no page by themselves. A tap on a single one opens the list of its kind. */
const ONLY_LISTED = ['PatientBind', 'ProjectAudit']

function groupHitAddress(hit: MessageSearchHit, { keywords, createDate = '', allTeam }: Search): Address {
  const {
    messageModel,
    matchMessageId: id = '',
    matchMessageType: messageType = '',
    msgCategoryGroup = '',
  } = hit
  if (!isSeveral(hit) && !ONLY_LISTED.includes(messageType))
    return messageModel && addressOf({ ...messageModel, id })
  if (!isKnownKind(messageType)) return undefined
  const terms = { keywords, msgCategoryGroup, createDate }
  if (messageType === 'PatientBind') return linkTo('pages/patient/request-list', terms)
  if (messageType === 'MdtSystem') return linkTo('pages/message/sys', { messageType })
  trackListOpening(messageType)
  const scope = messageType === 'Transfer' && { allTeam: Number(allTeam) }
  return linkTo('pages/message/sys', { messageType, ...terms, ...scope })
}

/**
 * The address of the page that a tap on a search result opens. Call it only for a tap, since it also tells the
 * analytics.
 */
export const hitAddress = (hit: MessageSearchHit, search: Search) =>
  hit.itemType === 'Im' ? roomHitAddress(hit, search) : groupHitAddress(hit, search)

/** The address that a tap on a card in the search results opens: the card's own page, else the chat at the message. */
export function cardAddress(message: ImMessage) {
  const { id, msgType, msgExtData, patientId, imTaskStatus, createTime } = message
  if (kindOf(message).card === 'prescription') {
    return linkTo('pages/inquiry/add-prescription', {
      patientId: msgExtData?.patient?.id,
      prescriptionId: msgExtData?.prescriptionId,
    })
  }
  switch (msgType) {
    case 'Scale':
      return !imTaskStatus || ['Undone', 'Done'].includes(imTaskStatus) ? taskAddress(message) : undefined
    case 'MedicalRecordUploadRemind':
      return linkTo('pages/patient/info', { id: patientId, tabIndex: 0 })
    case 'MedicalRecord':
      return linkTo('pages/patient/info', {
        id: patientId,
        tabIndex: 0,
        source: 'case',
        caseId: msgExtData?.medicalRecord?.id,
      })
    case 'ImRecord':
      return linkTo('pages/inquiry/chat-record', {
        team_id: msgExtData?.fromTeamId,
        patient_id: patientId,
        type: 'chatRecord',
        endTime: createTime,
      })
    default:
      return kindOf(message).card === 'task' ? taskAddress(message) : roomAddress(message, id)
  }
}
