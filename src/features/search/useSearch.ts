import { reactive, ref } from 'vue'
import type { QueryOf } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { checkLogin } from '@/common/server/session'
import { isNurse } from '@/common/user'
import { usePagedList, usePaging } from '@/composables/usePagedList'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import type { RoomSearchQuery } from './api'
import { PAGE_SIZE } from './kinds'

/**
 * The text of a search box, and the one last searched for. A blank text empties both. Otherwise the box keeps what was
 * typed, such as the blank before the next word.
 */
export function useKeywords() {
  const typed = ref('')
  const searched = ref('')
  function search(text: string) {
    searched.value = text.trim() ? text : ''
    if (!searched.value) typed.value = ''
  }
  return reactive({ typed, searched, search })
}

/**
 * Whether a search begins with all patients, and not with those whom the user supervises. A nurse supervises nobody, and
 * would find nothing.
 */
export const beginsWithAll = () => isNurse(useStore().userInfo)

/** Searches all messages. The rows are the chat rooms and groups of system messages in which something was found. */
export function useMessageCentreHits(query: () => QueryOf<'/im/group/search'> | false) {
  const signedIn = checkLogin()
  return usePagedList('/im/group/search', () => signedIn && query(), {
    size: PAGE_SIZE,
    key: (hit) => hit.matchMessageId || hit,
  })
}

interface RoomHitOptions {
  /** Whether no toast shows if the server refuses the search. */
  quiet?: boolean
  /** What the first search waits for, such as a pause in the typing. */
  after?: Promise<unknown>
}

/** Searches the messages of one chat room. */
export function useRoomHits(query: () => RoomSearchQuery | false, { quiet, after }: RoomHitOptions = {}) {
  const signedIn = checkLogin()
  return usePaging(
    () => {
      const asked = query()
      return signedIn && asked && asked.imChatRoomId && asked
    },
    async (asked, page, size) => {
      if ((await after) === false) return { success: true }
      const body = { page, size, query: asked }
      const reply = await request('/im/group/searchByFilter', body, { showError: false })
      if (!reply.success && !quiet) msg(reply.message)
      return reply
    },
    { size: PAGE_SIZE },
  )
}

export const hideKeyboard = () => (document.activeElement as HTMLElement | null)?.blur()
