import { until } from '@vueuse/core'
import { getCurrentScope, nextTick } from 'vue'
import { storage, type StorageKey, type StorageKeys } from '@/common/storage'
import { showActionSheet, showEither, showModal, type ModalOptions, type Sheet } from '@/runtime/dialog'
import {
  closePage,
  currentPages,
  mayLeaveAll,
  nameFromElsewhere,
  openPage,
  openPicker,
  relaunch,
  replacePage,
  switchTab,
  topPage,
} from '@/runtime/navigation'
import { personOf, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/**
 * How a page opens and closes pages, asks in dialogs and shows toasts. A reply may come after the doctor has gone to
 * another page: a covered page then waits until it is on top again, and a closed one does nothing more. A step to
 * another page or app is dropped if it comes so late.
 */
export function useScreen() {
  const page = usePage()
  const scope = getCurrentScope()

  /**
   * Runs a step at once if this page is on top, else when it is on top again. Resolves with undefined if the page
   * closed.
   */
  async function onTop<Result>(step: () => Result) {
    if (page.place === 'covered') await until(() => page.place).not.toBe('covered')
    return page.place === 'top' ? step() : undefined
  }

  /** Waits while a picker is open above this page: this page must stay open, since it takes the pick. */
  async function pickerClosed() {
    const above = currentPages()[currentPages().indexOf(page) + 1]
    if (!above?.isPicker) return
    await until(() => page.place).not.toBe('covered')
    // Waits until this page has taken the pick.
    await nextTick()
  }

  /** Whether the doctor has opened another page since the tap, and no longer wants to be taken to the next one. */
  const hasGoneOn = () =>
    page.runningActions.size > 0 && [...page.runningActions].every(({ isLate }) => isLate)

  const opener =
    (open: typeof openPage) =>
    async (...target: Parameters<typeof openPage>) => {
      if (page.place === 'covered') await pickerClosed()
      return page.place === 'top' && !hasGoneOn() && open(...target)
    }

  const mover = (move: (address?: string) => boolean) => async (address: string | undefined) =>
    (await onTop(() => move(address))) ?? false

  /**
   * Takes a step that leads out of the app, such as a phone call. If the page is not on the screen, or the doctor has
   * been on another page since the tap, the step is dropped.
   */
  const goOut = <Result>(step: () => Result) =>
    page.visible && scope?.active !== false && !hasGoneOn() ? step() : undefined

  /**
   * Shows the toast of a success, unless another patient's page is on top: a bare "更新成功" would seem to be about that
   * patient.
   */
  function tellDone(text: string | undefined) {
    const top = topPage()
    const shown = top && personOf(top)
    const own = personOf(page)
    if (top === page || !shown?.name || (shown.name === own?.name && shown.facts === own.facts)) msg(text)
  }

  /** Shows a failure on whatever page the doctor is by now. There the toast also names this page and its patient. */
  const tellFailed = (text: string | undefined) =>
    text && msg([nameFromElsewhere(page), text].filter(Boolean).join('\n'))

  /** Closes this page, wherever it is in the stack, and the `count - 1` pages below it. */
  async function leave(count = 1) {
    await pickerClosed()
    return closePage(page, count)
  }

  /**
   * Closes the other pages. If a notification has opened this page, those below it may have unsaved edits: they ask
   * first.
   */
  const clearer =
    (move: typeof relaunch) =>
    async (...target: Parameters<typeof relaunch>) =>
      (await onTop(async () => (await mayLeaveAll(page)) && move(...target))) ?? false

  const replace = mover(replacePage)

  return {
    onTop,
    pickerClosed,
    /**
     * Opens a page. An address that somebody else has written must go through `linkToUntrusted`, which opens only what
     * a link may.
     */
    open: opener(openPage),
    /** Opens a page that returns its pick in an event. For a picker that stores its pick, use `usePickerPage`. */
    openPicker: opener(openPicker),
    goOut,
    tellDone,
    tellFailed,
    /** Opens a page in place of this one. If the doctor has gone back during a save, this page only closes. */
    replace: (address: string | undefined) => (page.leavesWhenSaved ? leave() : replace(address)),
    /** Closes every page, the tabs too, and opens the page of this address. */
    relaunch: clearer(relaunch),
    /** Switches to a tab, which closes the other pages. */
    switchTab: clearer(switchTab),

    leave,

    /** The picker's side of `usePickerPage`: stores the pick and closes the picker. */
    returnPick<K extends StorageKey>(key: K, value: StorageKeys[K], pages = 1) {
      return onTop(() => {
        storage.set(key, value)
        return closePage(page, pages)
      })
    },

    /** Asks the doctor to confirm something; true after a yes. The question closes by itself once `isOpen` is false. */
    ask: (modal: ModalOptions, isOpen?: () => boolean) => showModal(modal, { page, while: isOpen }),
    /**
     * Asks for one of two answers that both go on: true is the first one, false the second one, undefined the back key.
     */
    askEither: (modal: ModalOptions, isOpen?: () => boolean) => showEither(modal, { page, while: isOpen }),
    /** Lets the doctor choose from a list. Resolves with the index of the chosen label, or undefined for "取消". */
    choose: (sheet: Sheet, isOpen?: () => boolean) => showActionSheet(sheet, { page, while: isOpen }),
  }
}

export type Screen = ReturnType<typeof useScreen>
