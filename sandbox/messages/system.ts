import dayjs from 'dayjs'
import type { MessageKind } from '@/features/messages/api'
import { fetchListeners } from '../chat/messages'
import { raiseMessage } from '../seed/systemMessages'
import { userOf } from '../seed/users'
import { control, matches, paged, serve } from '../serve'
import { unreadMessageCounters } from '../unread'
import {
  inboxOf,
  isUnread,
  KIND_NAMES,
  mentions,
  messageGroups,
  newestFirst,
  setRead,
  systemMessageView,
} from './inbox'

unreadMessageCounters.push(
  (context) => inboxOf(context).filter((message) => isUnread(context, message)).length,
)

fetchListeners.push((messages, context) => {
  const ids = messages.map(({ id }) => id)
  setRead(
    context,
    mentions(context, { of: context.user.id }).filter(({ targetId = '' }) => ids.includes(targetId)),
  )
})

/** Whether a message is of that day, if a day is given. `day` has no leading zeros. */
export const isOnDay = (moment: number, day?: string) => !day || dayjs(moment).format('YYYY-M-D') === day

export const systemMessages = serve(
  {
    '/message/group/list': (_, context) => ({ list: messageGroups(context) }),

    '/message/list': (body, context) => {
      const { messageType, keywords, createDate, allTeam, targetId } = body.query ?? {}
      const all =
        messageType === 'Transfer'
          ? newestFirst(mentions(context, { of: targetId, allTeam }))
          : inboxOf(context, messageType)
      const page = paged(
        body,
        all.filter(
          (each) => matches(keywords, each.title, each.content) && isOnDay(each.createTimestamps, createDate),
        ),
      )
      const list = page.list.map((message) => systemMessageView(context, message))
      // Loading system messages marks them as read, except inquiry reminders and mentions, which are read one by one.
      setRead(
        context,
        page.list.filter((message) => !['MdtSystem', 'Transfer'].includes(message.messageType)),
      )
      return { ...page, list }
    },

    '/message/read': ({ messageType, messageId }, context) => {
      setRead(
        context,
        inboxOf(context, messageType).filter(({ id }) => !messageId || id === messageId),
      )
      return {}
    },
  },
  {
    title: '系统消息',
    controls: {
      raiseMessage: control(
        '发送一条系统消息',
        {
          user: 'doctor',
          kind: 'SystemPhysician',
          title: '系统维护通知',
          text: '本周日凌晨2点至4点系统维护。',
        },
        ({ user, kind, title, text }, world) => {
          const draft = { messageType: kind as MessageKind, title, content: text, showDesc: text }
          raiseMessage(world, userOf(world, user).id, draft)
        },
        { kind: Object.keys(KIND_NAMES) },
      ),
    },
  },
)
