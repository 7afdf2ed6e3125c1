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
import { ownerOf, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/**
 * A page's way to move through the stack, to ask in a dialog and to change what the whole app shares. A reply may come
 * when the doctor has long gone on: a covered page waits until it is on top again, and a closed one does nothing more.
 * A step to another page or app is not taken at all if it comes so late.
 */
export function useScreen() {
  const page = usePage()
  const scope = getCurrentScope()

  /** Runs a step at once if this page is on top, else when it is again. Resolves with undefined if it closed. */
  async function onTop<Result>(step: () => Result) {
    if (page.place === 'covered') await until(() => page.place).not.toBe('covered')
    return page.place === 'top' ? step() : undefined
  }

  /** While a picker lies above, this page must stay: it is the one that takes the pick. */
  async function pickerClosed() {
    const above = currentPages()[currentPages().indexOf(page) + 1]
    if (!above?.isPicker) return
    await until(() => page.place).not.toBe('covered')
    // The page first takes over the pick of a picker that has just closed.
    await nextTick()
  }

  /** A doctor who has opened another page since the tap does not want to go there any more. */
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
   * Takes a step that leads out of the app, such as a phone call. If the page doesn't show by now, or the doctor has been
   * elsewhere since the tap, the step is not taken, then or later.
   */
  const goOut = <Result>(step: () => Result) =>
    page.visible && scope?.active !== false && !hasGoneOn() ? step() : undefined

  /** A bare "更新成功" would seem to be about the other patient whose page shows by now. */
  function tellDone(text: string | undefined) {
    const top = topPage()
    const shown = top && ownerOf(top)
    const own = ownerOf(page)
    if (top === page || !shown?.name || (shown.name === own?.name && shown.facts === own.facts)) msg(text)
  }

  /** A failure is told wherever the doctor is by now, with whom it is about. */
  const tellFailed = (text: string | undefined) =>
    text && msg([nameFromElsewhere(page), text].filter(Boolean).join('\n'))

  /** Closes this page, wherever it lies, and the `count - 1` below it. */
  async function leave(count = 1) {
    await pickerClosed()
    return closePage(page, count)
  }

  const replace = mover(replacePage)

  return {
    onTop,
    pickerClosed,
    /** An address that somebody else has written goes through `givenLink`, and opens only what a link may. */
    open: opener(openPage),
    /** Opens a page that answers to this one in an event. One that leaves a value wants `useHandOver`. */
    openPicker: opener(openPicker),
    goOut,
    tellDone,
    tellFailed,
    /** Opens a page in place of this one. A doctor who has gone back during the save is not taken on. */
    replace: (address: string | undefined) => (page.leavesWhenSaved ? leave() : replace(address)),
    /** Closes every page, the tabs too, and opens this one. */
    relaunch: async (...target: Parameters<typeof relaunch>) =>
      (await onTop(() => relaunch(...target))) ?? false,
    /** A notice may have opened this page over something half-written, which asks first. */
    switchTab: async (address: string) =>
      (await onTop(async () => (await mayLeaveAll(page)) && switchTab(address))) ?? false,

    leave,

    /** The picker's side of `useHandOver`: leaves its pick and closes. */
    handBack<K extends StorageKey>(key: K, value: StorageKeys[K], pages = 1) {
      return onTop(() => {
        storage.set(key, value)
        return closePage(page, pages)
      })
    },

    /** Resolves with true when confirmed. The question closes by itself once `isOpen` is false. */
    ask: (modal: ModalOptions, isOpen?: () => boolean) => showModal(modal, { page, while: isOpen }),
    /** For two answers that both go on: false is the second one, undefined the back key. */
    askEither: (modal: ModalOptions, isOpen?: () => boolean) => showEither(modal, { page, while: isOpen }),
    /** Resolves with the index of the chosen label, or undefined for "取消". */
    choose: (sheet: Sheet, isOpen?: () => boolean) => showActionSheet(sheet, { page, while: isOpen }),
  }
}

export type Screen = ReturnType<typeof useScreen>
