import { until } from '@vueuse/core'
import { oneAtATime } from '@/common/latest'
import { pauseSends, type LeaveAnswer } from '@/runtime/cancellableSends'
import type { ModalOptions } from '@/runtime/dialog'
import { onBack, onLeave, usePage } from '@/runtime/page'
import { hideToast, msg } from '@/runtime/toast'
import { useScreen } from './useScreen'

/** The question to a doctor who leaves edits that can't be saved half-finished, but only given up. */
export const DROP_QUESTION = {
  content: '填写的内容尚未保存，确定放弃吗？',
  confirmText: '放弃',
  cancelText: '继续填写',
}

const KEEP_QUESTION = { title: '是否保存当前内容？', confirmText: '保存', cancelText: '不保存' }

interface OwnQuestion {
  ask: (isOpen: () => boolean, notice: () => string) => Promise<LeaveAnswer>
}

export interface LeaveOptions {
  /**
   * The form's save, if it has one. The question to a doctor who leaves is then "保存并离开" or "暂不保存". `save` closes the
   * page itself once the server has the draft; if it keeps the page open, the guard closes the page as soon as nothing
   * is unsaved.
   */
  save?: (() => unknown) & { readonly busy?: boolean }
  /**
   * The question to a doctor who leaves the page:
   * - "drop" only asks whether to give up the edits, also where there is a `save`.
   * - "keep" offers to keep them for the next visit.
   * - "none" gives them up without a question, since they are soon chosen again.
   * - Words of the page's own: the blue button saves, and the other one leaves. Without a `save` the blue one leaves.
   * - A dialog of the page's own: see `useQuestion`.
   */
  question?: 'drop' | 'keep' | 'none' | ModalOptions | OwnQuestion
  /** Why the draft can't be saved yet. If it is then kept for another visit, the page says so, and leaves. */
  unfinished?: () => string | undefined
  /**
   * Why the draft should not be sent now, though it must not be lost. A doctor who leaves is then offered to keep it,
   * as by "keep".
   */
  obstacle?: () => string | undefined
  /** Called with the answer to the question "keep". */
  keep?: (isKept: boolean) => unknown
  /**
   * The text that counts what is not uploaded yet, such as "2张图片". The question shows it until the upload has ended.
   */
  missing?: () => string
  leave?: () => unknown
}

/**
 * Asks the doctor before unsaved edits are lost by the arrow, the back key, the swipe or a link. Edits that are being
 * sent need no question: the page closes once the server has them. A page that the code itself closes is never held.
 * Most forms need only `useForm`, which has this built in.
 */
export function useLeaveGuard(
  isEdited: () => boolean,
  {
    save,
    question = save ? undefined : 'drop',
    keep,
    unfinished = () => undefined,
    obstacle = () => undefined,
    missing = () => '',
    leave,
  }: LeaveOptions = {},
) {
  const page = usePage()
  const screen = useScreen()
  /** Whether the edits are being sent, and can't be stopped any more. */
  const isOnItsWay = () => page.saves > 0 && !page.cancellableSends.size
  /** Whether there are still edits to ask about. The question closes by itself once a save is sending them. */
  const isOpen = () => isEdited() && !isOnItsWay()

  const notice = () => missing() && `还有${missing()}未上传`

  async function choose(): Promise<LeaveAnswer> {
    if (question === 'none') return true
    hideToast()
    if (question === 'keep' || obstacle()) {
      const { title, confirmText, cancelText } = KEEP_QUESTION
      const isWaiting = page.cancellableSends.size > 0
      const unsent = () =>
        isWaiting || notice() ? [notice(), '内容尚未发送'].filter(Boolean).join('，') : undefined
      const content = () => obstacle() ?? unsent()
      const sheet = {
        labels: ['继续发送', confirmText, cancelText],
        get title() {
          return `${title}\n${content()}`
        },
      }
      const modal = {
        ...KEEP_QUESTION,
        get content() {
          return content()
        },
      }
      // Without a real save, "保存" in this dialog keeps a draft on the phone. Once a real save is possible, the dialog
      // closes, or the doctor would take the button for that.
      const isOpenStill = () => isOpen() && (question === 'keep' || !!obstacle())
      const answer = isWaiting
        ? (['save', true, false] as const)[(await screen.choose(sheet, isOpenStill)) ?? 3]
        : await screen.askEither(modal, isOpenStill)
      if (answer === undefined || answer === 'save') return answer
      keep?.(answer)
      return true
    }
    if (typeof question === 'object' && 'ask' in question) return question.ask(isOpen, notice)
    if (question) {
      const words: ModalOptions = question === 'drop' ? DROP_QUESTION : question
      const modal = {
        ...words,
        get content() {
          return [notice(), words.content].filter(Boolean).join('\n')
        },
      }
      const isYes = await screen.askEither(modal, isOpen)
      if (!save || question === 'drop') return isYes
      return isYes === false || (isYes && 'save')
    }
    const sheet = {
      labels: ['保存并离开', '暂不保存'],
      get title() {
        return notice()
      },
    }
    return (['save', true] as const)[(await screen.choose(sheet, isOpen)) ?? 2]
  }

  async function isAnswered() {
    page.leavesWhenSaved = true
    await until(() => isOnItsWay() || !!save?.busy).toBe(false)
    page.leavesWhenSaved = false
    return page.place === 'gone' || !isEdited()
  }

  const chooseOnce = oneAtATime(() => pauseSends(page, chooseAbout()))
  /**
   * Whether a save was still in its checks when the doctor answered. That save sends all that was typed, so no second
   * one is needed.
   */
  let isChecking = false
  async function chooseAbout() {
    const answer = await choose()
    isChecking = page.cancellableSends.size > 0
    return answer
  }
  /** Counts how often the doctor has gone back. Only the last time in a row starts a save. */
  let times = 0

  /**
   * Asks the doctor who leaves the page, and resolves with true once the page may close. Pictures can hold up a save
   * for minutes. Until the save has been sent, a doctor who goes back again is asked again.
   */
  async function ask() {
    const time = ++times
    const choice = isOpen() ? await chooseOnce() : undefined
    if (choice === true) return true
    const lacking = choice === 'save' && unfinished()
    if (lacking) {
      keep?.(true)
      msg(lacking)
      return true
    }
    if (choice === 'save') {
      const isTaken = isChecking && save?.busy
      if (save?.busy) await until(() => save.busy).toBe(false)
      if (time === times && !isTaken && isOpen()) await save?.()
    }
    return !isOpen() && isAnswered()
  }

  onLeave({ isEdited, ask })
  onBack(() => {
    if (!isEdited()) return false
    void ask().then((mayGo) => mayGo && (leave ?? screen.leave)())
    return true
  })
}
