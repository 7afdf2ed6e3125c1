import type { MessageQuery, OutgoingMessage } from '@/features/chat/api'
import type { MsgExtData } from '@/features/chat/cardRecords'
import { MINUTE } from '../seed/dates'
import { messageOf, messagesOf } from '../seed/messages'
import { roomsIn, type Room } from '../seed/rooms'
import { physicianOf, userOf } from '../seed/users'
import { requireRow, paged, refuse, serve, type Context } from '../serve'
import { unreadIn } from '../unread'
import { removeRows, type World } from '../world'
import { asHit, quoting, type NewMessage, type StoredMessage } from './compose'
import './inquiries'
import { announceChange, postMessage } from './post'
import { clinicCard, mdtCard, servicePackCard } from './recommendations'
import { ownRoom } from './rooms'

function remove(world: World, message: StoredMessage) {
  const room = requireRow(roomsIn(world), message.imChatRoomId)
  for (const [id, count = 0] of Object.entries(room.unread)) {
    if (unreadIn({ world, user: userOf(world, id) }, room).includes(message)) room.unread[id] = count - 1
  }
  removeRows(messagesOf(world, message.imChatRoomId), (other) => other === message)
}

/** Withdraws a message in the name of `from`. */
export function withdraw(world: World, message: StoredMessage, from: string) {
  remove(world, message)
  postMessage(world, message, {
    from,
    msgType: 'Withdraw',
    withdrawMessageId: message.id,
    msgDesc: '撤回了一条消息',
  })
}

function windowOf(messages: StoredMessage[], { direction, lastId }: MessageQuery, size: number) {
  const at = lastId ? requireRow(messages, lastId).createTimestamps : Infinity
  const passesAnchor = direction === 'loe' || direction === 'gt'
  const cut = messages.filter(({ createTimestamps }) => createTimestamps < at + Number(passesAnchor)).length
  const forward = lastId && (direction === 'goe' || direction === 'gt')
  const [start, end] = forward ? [cut, Math.min(cut + size, messages.length)] : [Math.max(0, cut - size), cut]
  return {
    ...paged({ size }, messages),
    list: messages.slice(start, end),
    next_page: start > 0,
    lastSize: messages.length - end,
  }
}

const hasPictures = ({ msgType, msgExtData }: StoredMessage) =>
  msgType === 'Picture' || !!msgExtData?.pictureUrl?.length || !!msgExtData?.trade?.diseaseAttachment?.length

function cardOf({ world, user }: Context, room: Room, { msgType, msgExtData }: OutgoingMessage): MsgExtData {
  if (msgType === 'RecommendMDTInquiry') return mdtCard(world, msgExtData?.teamId)
  if (msgType === 'Recommend1v1Inquiry') return clinicCard(world, msgExtData?.userIdFor1v1)
  return msgType === 'RecommendFollowUpServicePack' ? servicePackCard(world, room.teamId, user.id) : {}
}

function draftOf(context: Context, room: Room, outgoing: OutgoingMessage): NewMessage {
  const { msgType, content, msgExtData, receiveUserId } = outgoing
  return {
    from: context.user.id,
    msgType,
    content,
    msgExtData: {
      ...msgExtData,
      textNode: msgExtData?.textNode ?? undefined,
      ...cardOf(context, room, outgoing),
    },
    receiveUserList: receiveUserId?.map((userId) => ({
      userId,
      name: physicianOf(context.world, userId)?.name,
    })),
  }
}

/** The message, if the caller belongs to the team of its chat. */
function ownMessage(context: Context, id: string) {
  const message = messageOf(context.world, id)
  return { message, room: ownRoom(context, message.imChatRoomId) }
}

function markRead({ world, user }: Context, room: Room) {
  if (room.unread[user.id]) announceChange(world, user.id, room)
  room.unread[user.id] = undefined
  return {}
}

/** Callbacks that get the messages which a chat has just loaded. Modules push their own. */
export const fetchListeners: ((messages: StoredMessage[], context: Context) => void)[] = []

/** Callbacks for a suggested reply that the doctor saves as the new answer of its template. A callback may refuse. */
export const templateSavers: ((
  model: { id?: string; title: string; content?: string; extData?: MsgExtData },
  context: Context,
) => void)[] = []

export const chatMessages = serve({
  '/im-message/list': (body, context) => {
    const { world } = context
    const query = body.query ?? refuse(-400, '缺少聊天室')
    const room = requireRow(roomsIn(world), query.imChatRoomId)
    const messages = messagesOf(world, room.id)
    if (query.direction) {
      markRead(context, room)
      const reply = windowOf(messages, query, body.size ?? 10)
      for (const listener of fetchListeners) listener(reply.list, context)
      return reply
    }
    const wanted = messages.filter(
      (message) =>
        (!query.endTime || message.createTime <= query.endTime) &&
        (!query.searchType || hasPictures(message)),
    )
    return paged(body, wanted.reverse().map(query.searchType ? asHit : (message) => message))
  },

  '/im-message/mark-read': ({ imChatRoomId }, context) => markRead(context, ownRoom(context, imChatRoomId)),

  // The sandbox can't recognise speech, so a recording gives a usual text of the patient or of a doctor.
  '/im-message/get': ({ id }, { world }) => {
    const message = messageOf(world, id)
    if (message.msgType !== 'Voice') return { data: message }
    const heard =
      message.senderRole === 'User' ? '医生您好，这几天感觉好多了。' : '请按时服药，有不舒服随时告诉我。'
    return {
      data: { ...message, msgExtData: { ...message.msgExtData, text: message.msgExtData?.text || heard } },
    }
  },

  '/im-message/send': (body, context) => {
    const room = ownRoom(context, body.chatroomId)
    const { messageCode } = body
    const stored = messagesOf(context.world, room.id).find((message) => message.messageCode === messageCode)
    return {
      data: [stored ?? postMessage(context.world, room, { ...draftOf(context, room, body), messageCode })],
    }
  },

  '/im-message/reference/': (body, context) => {
    const { message, room } = ownMessage(context, body.messageId)
    const [draft, quote] = [draftOf(context, room, body), quoting(message)]
    postMessage(context.world, room, {
      ...draft,
      ...quote,
      msgExtData: { ...draft.msgExtData, ...quote.msgExtData },
    })
    return {}
  },

  '/im-message/withdraw': ({ messageId }, context) => {
    const { message } = ownMessage(context, messageId)
    const allowed = (message.patientReadStatus === 'Unread' ? 10 : 5) * MINUTE
    if (message.senderUserId !== context.user.id || Date.now() - message.createTimestamps >= allowed) {
      refuse(-409, '消息不可撤回')
    }
    withdraw(context.world, message, context.user.id)
    return {}
  },

  '/im-message/delete': ({ id }, context) => {
    const { message } = ownMessage(context, id)
    if (message.msgType !== 'AutoReply') refuse(-409, '该消息不可删除')
    remove(context.world, message)
    return {}
  },

  '/orvenaReplyTemplate/send': ({ autoMsgId, saveToTemplate, model }, context) => {
    const { message, room } = ownMessage(context, autoMsgId)
    if (saveToTemplate) for (const save of templateSavers) save(model, context)
    const { pictureUrl, voiceLength, text } = model.extData ?? {}
    remove(context.world, message)
    postMessage(context.world, room, {
      from: context.user.id,
      msgType: model.contentType === 'Voice' ? 'Voice' : 'Text',
      content: model.content,
      msgExtData: {
        pictureUrl,
        voiceTime: voiceLength,
        text,
        orvenaAutoReply: true,
        autoMsgList: [autoMsgId],
      },
    })
    return {}
  },
})
