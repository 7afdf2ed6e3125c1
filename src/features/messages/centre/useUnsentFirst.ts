import { computed, reactive, shallowRef, toRefs, watch } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { failedMessages } from '@/features/chat/outbox/outbox'
import type { MessageListItem } from '../api'
import { listRowKey, without } from './rows'
import { REFRESH_SIZE, type MessageList } from './useMessageList'

/**
 * The list of the message tab, but chats with unsent messages come first: the server doesn't know of these messages
 * when it sorts. Such a chat gets a row even if it has not loaded yet, or if the filters leave it out.
 */
export function useUnsentFirst(list: MessageList) {
  const rooms = computed(() => {
    if (!list.reply && !list.failed) return []
    const byId = new Map(
      failedMessages().map(({ room, roomName }) => [room.id, { ...room, patientName: roomName }]),
    )
    return [...byId.values()].reverse()
  })
  const rowOf = (rows: readonly MessageListItem[], id: string) => rows.find((row) => listRowKey(row) === id)

  const found = shallowRef<MessageListItem[]>([])
  watch(
    () => !list.loading && rooms.value.flatMap(({ id }) => (rowOf(list.rows, id) ? [] : id)).join(),
    async (ids) => {
      if (!ids) return
      const query = { allTeam: true, chatroomIds: ids.split(',') }
      const body = { page: 1, size: REFRESH_SIZE, query } as const
      const reply = await request('/im/chat-room/listWithMessage', body, { showError: false }).catch(
        ignoreNetworkError,
      )
      if (reply?.success) found.value = reply.list ?? []
    },
    { immediate: true },
  )

  const rows = computed(() => {
    const unsent = rooms.value.map(
      (room): MessageListItem =>
        rowOf(list.rows, room.id) ??
        rowOf(found.value, room.id) ??
          // Until the server's row has loaded, the row shows only the name.
          { itemType: 'Im', imChatroomModel: room },
    )
    return unsent.length ? [...unsent, ...without(list.rows, unsent.map(listRowKey))] : list.rows
  })
  return reactive({ ...toRefs(list), rows, empty: computed(() => list.empty && !rows.value.length) })
}
