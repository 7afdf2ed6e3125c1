import { until } from '@vueuse/core'
import { onBack, onLeave, usePage } from '@/runtime/page'
import { useScreen } from './useScreen'

/** Where there is nothing to save, only to finish. */
export const DROP_QUESTION = {
  content: '填写的内容尚未保存，确定放弃吗？',
  confirmText: '放弃',
  cancelText: '继续填写',
}

type Question =
  /**
   * Asks "保存并离开" or "暂不保存". `save` leaves by itself once the server has said yes; if it `stays`, the guard
   * leaves as soon as nothing is unsaved.
   */
  | { save: (() => unknown) & { readonly busy?: boolean }; stays?: boolean; leave?: () => unknown }
  /** Asks in the page's own way; true leaves. */
  | { confirm: () => boolean | Promise<boolean>; leave?: () => unknown }

/**
 * Unsaved edits are not lost to the arrow, the back key, the swipe or a link: the page asks first. What the
 * code itself closes is never held. Most forms want `useForm`, which has this built in.
 */
export function useLeaveGuard(isEdited: () => boolean, question: Question) {
  const page = usePage()
  const screen = useScreen()
  const leave = question.leave ?? (() => screen.leave())

  async function ask() {
    if ('confirm' in question) return question.confirm()
    const choice = await screen.choose(['保存并离开', '暂不保存'])
    if (choice !== 0) return choice === 1 || page.place === 'gone'
    const { save, stays = false } = question
    await (save.busy ? until(() => save.busy).toBe(false) : save())
    return page.place === 'gone' || (stays && !isEdited())
  }

  onLeave({ isEdited, ask })
  onBack(() => {
    if (!isEdited()) return false
    void ask().then((mayGo) => mayGo && leave())
    return true
  })
}
