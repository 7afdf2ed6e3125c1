import dayjs, { type Dayjs } from 'dayjs'
import type { MsgType } from '@/features/chat/kinds'
import type { MessageSearchHit, RoomSearchQuery, ServerSearchType } from '@/features/search/api'
import { asHit, type StoredMessage } from '../chat/compose'
import { ownRoom } from '../chat/rooms'
import { messagesOf } from '../seed/messages'
import type { Room } from '../seed/rooms'
import { matches, paged, refuse, serve, type Context } from '../serve'
import { roomsOf } from '../unread'
import type { World } from '../world'
import { roomSummary } from './centre'
import { inboxOf, KIND_NAMES, mentions, newestFirst, systemMessageView } from './inbox'
import { isOnDay } from './system'

const TEXTS: MsgType[] = ['Text', 'Remind', 'InHospital', 'BackHospital', 'Notice', 'Transfer']

/** The kinds of chat cards that a search for links finds, beside those of prescriptions. */
const LINKED_CARDS = new Set<MsgType>([
  ...(['PatientEducation', 'Questionnaire', 'CommonScale', 'Scale', 'ImRecord', 'VideoCommunicate'] as const),
  ...(['MedicalRecord', 'UploadMedicalRecord', 'MedicalRecordUploadRemind', 'PatientInfoEdit'] as const),
  ...(['PatientInfoSubmit', 'RecommendMDTInquiry', 'RecommendFollowUpServicePack'] as const),
])

const isText = (message: StoredMessage) => TEXTS.includes(message.msgType)

const IS_OF_TYPE: Record<ServerSearchType, (message: StoredMessage) => boolean> = {
  '': () => true,
  Text: (message) => isText(message) || message.msgType === 'File',
  File: ({ msgType }) => msgType === 'File',
  Notice: ({ msgType }) => msgType === 'Notice',
  RefUrl: (message) =>
    LINKED_CARDS.has(message.msgType) ||
    message.msgType.startsWith('Prescription') ||
    (isText(message) && /https?:\/\//.test(message.content ?? '')),
}

/** The messages that a search finds in a chat room, newest first. */
const findIn = (world: World, room: Room, { searchType, keywords, createDate }: RoomSearchQuery) =>
  messagesOf(world, room.id)
    .filter((message) => IS_OF_TYPE[searchType](message) && isOnDay(message.createTimestamps, createDate))
    .map(asHit)
    .filter((hit) => matches(keywords, hit.showContentDesc))
    .reverse()

type DatedHit = MessageSearchHit & { createTimestamps: number }

function roomHit(world: World, room: Room, query: RoomSearchQuery): DatedHit[] {
  const imChatroomModel = roomSummary(world, room)
  const found = findIn(world, room, query)
  const isNamed =
    query.keywords &&
    matches(query.keywords, imChatroomModel.patientName, imChatroomModel.teamPatient?.remark)
  // A room that is only found by its patient's name answers with its last message, be it a card.
  const searchType = query.searchType === 'Text' ? '' : query.searchType
  const [newest] =
    found.length || !isNamed ? found : findIn(world, room, { ...query, searchType, keywords: '' })
  if (!newest) return []
  const { id: matchMessageId, showContentDesc: matchStr, createTimestamps } = newest
  return [
    {
      itemType: 'Im',
      imChatroomModel,
      matchMessageId,
      matchStr,
      createTimestamps,
      matchCunt: found.length || 1,
      firstMessageId: found.at(-1)?.id,
    },
  ]
}

function groupHits(
  context: Context,
  allTeam: boolean,
  { keywords, createDate }: RoomSearchQuery,
): DatedHit[] {
  const inbox = inboxOf(context)
  return Object.entries(KIND_NAMES).flatMap(([matchMessageType, messageTypeDesc]) => {
    const all = matchMessageType === 'Transfer' ? newestFirst(mentions(context, { allTeam })) : inbox
    const found = all
      .filter(
        ({ messageType, createTimestamps }) =>
          messageType === matchMessageType && isOnDay(createTimestamps, createDate),
      )
      .filter(({ title, content }) => matches(keywords, title, content))
    if (!found[0]) return []
    const { id: matchMessageId, title, content, createTimestamps } = found[0]
    return {
      itemType: 'Group',
      matchMessageType,
      messageTypeDesc,
      matchMessageId,
      createTimestamps,
      matchCunt: found.length,
      matchStr: title && matches(keywords, title) ? title : content?.replace(/<[^>]*>/g, ''),
      messageModel: { ...systemMessageView(context, found[0]), id: undefined },
    }
  })
}

/** The number of messages on each day of a month. The current month ends with today. `messages` are oldest first. */
function monthOf(first: Dayjs, messages: StoredMessage[]) {
  const length = first.isSame(dayjs(), 'month') ? dayjs().date() : first.daysInMonth()
  const dateCuntModelList = Array.from({ length }, (_, index) => {
    const day = first.add(index, 'day')
    const text = day.format('YYYY-MM-DD')
    const ofDay = messages.filter(({ createTime }) => createTime.startsWith(text))
    return { date: index + 1, week: day.day() || 7, cunt: ofDay.length, lastId: ofDay[0]?.id }
  })
  return { year: first.year(), month: first.month() + 1, dateCuntModelList }
}

export const search = serve({
  '/im/group/search': (body, context) => {
    const { allTeam, keyword: keywords, searchType, createDate } = body.query ?? refuse(-400, '缺少搜索条件')
    const query = { keywords, searchType, createDate }
    const rooms = roomsOf(context, allTeam).flatMap((room) => roomHit(context.world, room, query))
    const groups = searchType === 'File' || searchType === 'RefUrl' ? [] : groupHits(context, allTeam, query)
    return paged(body, newestFirst([...rooms, ...groups]))
  },

  '/im/group/searchByFilter': (body, context) => {
    const query = body.query ?? refuse(-400, '缺少搜索条件')
    return paged(body, findIn(context.world, ownRoom(context, query.imChatRoomId), query))
  },

  '/im-message/searchByDate': ({ startDate, monthCount, id }, context) => {
    const rooms = id === undefined ? roomsOf(context, true) : [ownRoom(context, id)]
    const messages = rooms.flatMap((room) => messagesOf(context.world, room.id))
    const end = startDate ? dayjs(startDate) : dayjs().add(1, 'month').startOf('month')
    if (!messages.some(({ createTimestamps }) => createTimestamps < end.valueOf())) return { dateList: [] }
    const firstDays = Array.from({ length: monthCount }, (_, index) =>
      end.subtract(monthCount - index, 'month'),
    )
    return { dateList: firstDays.map((first) => monthOf(first, messages)) }
  },
})
