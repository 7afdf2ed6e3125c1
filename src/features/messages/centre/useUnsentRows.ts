import { computed, shallowRef, watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/httpClient'
import { failedOnes } from '@/features/chat/outbox/outbox'
import type { MessageListItem } from '../api'
import { identityOf } from './rows'
import type { MessageList } from './useMessageList'

/** Rows for the chats with unsent messages that the list does not reach, or that its filters leave out. */
export function useUnsentRows(list: MessageList) {
  const missing = computed(() => {
    if (!list.reply && !list.failed) return []
    const listed = new Set(list.rows.map(identityOf))
    const unsent = failedOnes().filter(({ room }) => !listed.has(room.id))
    return [
      ...new Map(unsent.map(({ room, roomName }) => [room.id, { ...room, patientName: roomName }])).values(),
    ]
  })
  const found = shallowRef<MessageListItem[]>([])
  watch(
    () => !list.loading && missing.value.map(({ id }) => id).join(),
    async (ids) => {
      if (!ids) return
      const query = { allTeam: true, chatroomIds: ids.split(',') }
      const body = { page: 1, size: query.chatroomIds.length, query } as const
      const reply = await request('/im/chat-room/listWithMessage', body, { showError: false }).catch(
        ignoreNetworkError,
      )
      if (reply?.success) found.value = reply.list ?? []
    },
    { immediate: true },
  )
  /** Until the server's row has come, the name will do. */
  return computed(() =>
    missing.value.map(
      (room): MessageListItem =>
        found.value.find((row) => identityOf(row) === room.id) ?? { itemType: 'Im', imChatroomModel: room },
    ),
  )
}
