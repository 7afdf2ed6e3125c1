import { computed, reactive, shallowRef } from 'vue'
import { bus } from '@/common/events'
import { hasId, toggledById } from '@/common/lists'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { useSubmit } from '@/composables/useSubmit'
import { onPageShow } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import type { PickedArticle as Entry } from '../api'

const LIMIT = 5

interface PickOptions {
  /** What the list does after the choice: with "send" it stays open for another one, otherwise it closes. */
  pageType: string
  /** The toast for a tap on a sixth row. */
  fullText?: string
  /** The toast when the list closes after the choice. */
  doneText?: string
}

export type FivePick = ReturnType<typeof useFivePick>

/**
 * Lets the doctor tick up to five articles or forms. The ticks are stored under `key`, and a confirmed choice also
 * under `<key>_mass`.
 */
export function useFivePick(
  key: 'patientEducation' | 'scale' | 'questionnaire',
  { pageType, fullText, doneText }: PickOptions,
) {
  const screen = useScreen()
  const confirmedKey = `${key}_mass` as const
  const picked = shallowRef<Entry[]>([])
  // Reads the stored ticks each time the page shows, since a page above may have renamed or deleted an article. If the
  // same list of another chat has cleared the storage, the ticks on this page stay.
  onPageShow(() => (picked.value = storage.get(key) ?? storage.get(confirmedKey) ?? picked.value))

  const has = ({ id }: Entry) => hasId(picked.value, id)
  const refuses = (row: Entry) => picked.value.length >= LIMIT && !has(row)

  function toggle(row: Entry) {
    if (refuses(row)) return msg(fullText)
    storage.set(key, (picked.value = toggledById(picked.value, row)))
  }

  const confirm = useSubmit(async () => {
    if (!picked.value.length) return msg('请至少选择一个选项')
    // A ticked article keeps its `refId`. Excluding the public original can then remove the team's copy from the ticked
    // articles.
    const picks = picked.value.map(({ id, title, formType, refId }) => ({ id, title, formType, refId }))
    storage.set(key, picks)
    storage.set(confirmedKey, picks)
    bus('sendMsg').emit({})
    if (pageType !== 'send') {
      msg(doneText)
      return screen.leave()
    }
    // No toast here: the chat below says "发送成功", once the server has taken the messages.
    picked.value = []
    storage.remove(key)
  })

  return reactive({ count: computed(() => picked.value.length), has, refuses, toggle, confirm })
}
