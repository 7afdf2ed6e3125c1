import { createEventHook } from '@vueuse/core'
import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { latestOnly } from '@/common/latest'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { messagesAfter } from '@/store/newestMessages'
import type { Direction, ImMessage } from '../api'
import { LISTED_SCENES } from '../kinds'
import { isShown, merged } from './listing'

const SIZE = 10

export type MessageWindow = ReturnType<typeof useMessageWindow>

interface Listeners {
  /** Called before each request for messages. */
  onFetch?(): unknown
  /** Called after each request for messages, with a reply or without, even if the list has closed meanwhile. */
  onFetched?(): unknown
  /** Called with the ids of messages that have been withdrawn or dismissed. */
  onRemoved?(ids: readonly string[]): unknown
}

/**
 * A part of a room's messages without gaps, oldest first. It grows by paging and by live messages. `catchUp` does
 * nothing unless `isSeen`.
 */
export function useMessageWindow(
  roomId: () => string | undefined,
  isSeen = () => true,
  { onFetch, onFetched, onRemoved }: Listeners = {},
) {
  const rows = shallowRef<ImMessage[]>([])
  /**
   * Changes with each load that replaces the rows. `id` is the message that the list was opened at; without it, the
   * list was opened at the newest.
   */
  const opening = shallowRef<{ id?: string; count: number }>()
  const loading = ref<Direction>()
  /** Whether the server holds newer messages than the last row. */
  const hasNewer = ref(false)
  const beginsAtOldest = ref(false)
  /** Whether the latest change put rows before the others. */
  const prepended = ref(false)
  let hasOlder = true
  /** The ids of the rows, so that a new message is not compared with thousands. */
  const listed = new Set<string>()
  /** The ids of withdrawn and dismissed messages. A late reply must not bring them back. */
  const removed = new Set<string>()
  /** Live messages that came during a load. The load's reply may lack them. */
  let meanwhile: ImMessage[] = []
  /**
   * The last message up to which the list lacks none. A load or a live message from the socket proves that; the reply
   * to a send doesn't.
   */
  let completeTo: ImMessage | undefined
  /** Whether the socket may have missed messages after `completeTo`. */
  let behind = false
  const missed = createEventHook<ImMessage>()
  const begin = latestOnly()
  const beginCatchUp = latestOnly()
  onScopeDispose(() => [begin(), beginCatchUp()])

  function change(next: ImMessage[], atStart = false) {
    prepended.value = atStart
    rows.value = next
  }

  const listable = (messages: ImMessage[]) => messages.filter(({ id }) => !removed.has(id))
  /** The messages that are not in the list yet. From now on they count as listed. */
  const admit = (messages: ImMessage[]) =>
    listable(messages).filter(({ id }) => !listed.has(id) && listed.add(id))
  const add = (messages: ImMessage[]) => change(merged(rows.value, admit(messages)))

  function remove(ids: readonly string[]) {
    for (const id of ids) removed.add(id)
    onRemoved?.(ids)
    change(listable(rows.value))
  }

  function patch(id: string | undefined, changes: Partial<ImMessage>) {
    change(rows.value.map((row) => (row.id === id ? { ...row, ...changes } : row)))
  }

  /** Fetches the messages next to `lastId`, or the newest. False if the server refuses, undefined without a reply. */
  async function fetchWindow(direction: Direction, lastId = '') {
    const imChatRoomId = roomId()
    if (!imChatRoomId) return undefined
    const query = {
      imChatRoomId,
      messageScenes: LISTED_SCENES,
      lastId,
      direction,
      resultSort: 'ASC',
    } as const
    onFetch?.()
    const reply = await request(
      '/im-message/list',
      { page: 1, size: SIZE, query },
      { showError: false },
    ).catch(ignoreNetworkError)
    onFetched?.()
    if (!reply?.success) return reply && false
    const { list = [], lastSize = 0, next_page, total } = reply
    return { list, lastSize, hasOldest: !next_page || lastSize + SIZE === total?.total }
  }

  /** The messages after this one. If it was withdrawn, the server may refuse its id. They are then found by time. */
  async function fetchNewer({ id, createTimestamps = 0 }: ImMessage) {
    const reply = await fetchWindow('gt', id)
    if (reply !== false) return reply
    const list = await messagesAfter(createTimestamps, roomId() ?? '')
    return list && { list, lastSize: 0, hasOldest: false }
  }

  async function load(direction: Direction, lastId?: string): Promise<boolean> {
    const isLatest = begin()
    loading.value = direction
    const from = direction === 'gt' && completeTo
    const reply = await (from ? fetchNewer(from) : fetchWindow(direction, lastId))
    if (!isLatest()) return false
    loading.value = undefined
    if (direction === 'goe' && (reply === false || reply?.list.length === 0)) return load('loe')
    if (reply) {
      const { list, lastSize, hasOldest } = reply
      if (direction === 'lt') {
        hasOlder = list.length > 0
        change([...admit(list), ...rows.value], true)
      } else if (direction === 'gt') {
        for (const { withdrawMessageId } of list) if (withdrawMessageId) remove([withdrawMessageId])
        add(list)
      } else {
        beginCatchUp()
        hasOlder = true
        listed.clear()
        change(admit(list))
        opening.value = { id: lastId, count: (opening.value?.count ?? 0) + 1 }
      }
      if (direction !== 'gt') beginsAtOldest.value = hasOldest
      if (direction !== 'lt') {
        hasNewer.value = direction !== 'loe' && lastSize > 0
        completeTo = list.at(-1) ?? completeTo
      }
    }
    if (opening.value && !hasNewer.value && direction !== 'lt') add(meanwhile)
    meanwhile = []
    if (behind) void catchUp()
    return !!reply
  }

  /**
   * Fetches messages that the socket may have missed, without marking them as read: they may not get on the screen.
   * After a failure, the next live message causes another attempt.
   */
  async function catchUp() {
    behind = true
    if (!isSeen() || !opening.value || hasNewer.value || (loading.value && loading.value !== 'lt')) return
    // An empty room has no last message to continue from, so the newest messages are loaded.
    if (!completeTo) {
      behind = false
      if (!(await load('loe'))) behind = true
      return
    }
    const isLatest = beginCatchUp()
    const newer = await messagesAfter(completeTo.createTimestamps ?? 0, roomId() ?? '')
    if (!newer || !isLatest()) return
    behind = false
    add(newer)
    for (const message of newer) void missed.trigger(message)
    completeTo = newer.at(-1) ?? completeTo
  }

  /** Reloads these messages, given oldest first. They keep their places in the list. */
  async function refresh([oldest, ...later]: readonly string[]): Promise<void> {
    const reply = oldest ? await fetchWindow('goe', oldest) : undefined
    if (reply === undefined) return
    // The server may refuse the id of a withdrawn message. Its row then stays as it is.
    const fresh = new Map(reply ? reply.list.map((message) => [message.id, message]) : [])
    change(rows.value.map((row) => fresh.get(row.id) ?? row))
    return refresh(later.filter((id) => !fresh.has(id)))
  }

  /** Adds a new message to the list, unless the list ends before the newest messages. */
  function receive(message: ImMessage, via: 'socket' | 'reply') {
    if (!isShown(message)) return
    if (loading.value) meanwhile.push(message)
    if (!opening.value || hasNewer.value) return
    add([message])
    if (via === 'reply') return
    // Messages before this one may be missing: a new socket may have opened while the page was out of sight, when
    // nothing is fetched.
    if (behind || !isSeen()) void catchUp()
    else completeTo = message
  }

  return reactive({
    rows,
    opening,
    loading,
    hasNewer,
    beginsAtOldest,
    prepended,
    /** Reloads the list at a message. Without an id, or if that message has gone, it loads the newest. */
    open: (id?: string) => load(id ? 'goe' : 'loe', id),
    loadOlder: async () => !loading.value && hasOlder && !!rows.value[0] && load('lt', rows.value[0].id),
    loadNewer: async () => !loading.value && hasNewer.value && load('gt'),
    catchUp,
    /** Registers a callback for each message that `catchUp` finds. */
    onMissed: missed.on,
    receive,
    refresh,
    patch,
    remove,
    isWithdrawn: (id?: string | null) =>
      !!id && (rows.value.some(({ withdrawMessageId }) => withdrawMessageId === id) || removed.has(id)),
  })
}
