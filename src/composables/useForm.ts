import { isRef, ref, toValue, unref, type MaybeRef, type MaybeRefOrGetter } from 'vue'
import { usePage } from '@/runtime/page'
import { useFinish, type FinishOptions } from './useFinish'
import { useLeaveGuard } from './useLeaveGuard'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'

export interface FormOptions<Draft> extends FinishOptions {
  /** What the toast says once the server has said yes. */
  done?: MaybeRefOrGetter<string | undefined>
  /** Saving keeps the page open, unless the doctor was going back. */
  stays?: boolean
  /** Asks in the page's own way before edits are dropped; true lets them go. */
  confirm?: () => boolean | Promise<boolean>
  /** What counts as edited, if not the whole draft does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
}

/**
 * A screen that is filled in, saved and left. `send` checks the draft, writes it, and resolves with true only
 * when the server has it; then the page leaves, unless more was typed meanwhile. Whoever goes back with
 * unsaved edits is asked first.
 */
export function useForm<Draft extends object>(
  draft: MaybeRef<Draft>,
  send: (draft: Draft) => unknown,
  { done = '保存成功', delay, leave, stays, confirm, edits = (all) => all }: FormOptions<Draft> = {},
) {
  const textOf = () => JSON.stringify(edits(unref(draft)))
  const kept = ref(textOf())
  const isEdited = () => textOf() !== kept.value
  const finish = useFinish()
  const page = usePage()
  const screen = useScreen()

  /** What was typed or picked during the save stays, and is still unsaved. */
  async function leaveUnlessEdited() {
    await screen.pickerClosed()
    if (!isEdited()) await (leave ?? screen.leave)()
  }

  async function sendOnce() {
    const sent = textOf()
    if ((await send(unref(draft))) !== true) return false
    kept.value = sent
    return true
  }

  /** Shared by a save and a step that goes on, so that the draft is not sent twice at a time. */
  let sending: Promise<boolean> | undefined
  const put = () => (sending ??= sendOnce().finally(() => (sending = undefined)))

  /** Resolves with true once the server has the draft, for a step that goes on unless the doctor chose to leave. */
  async function write() {
    const asksToLeave = isEdited()
    return (await put()) && !save.busy && !(asksToLeave && page.place === 'gone')
  }

  /** Resolves with true once all is saved and the page has left. */
  const save = useSubmit(async () => {
    if (!(await put())) return false
    await finish(toValue(done), stays ? { delay: 0, leave: () => {} } : { delay, leave: leaveUnlessEdited })
    return !isEdited()
  })

  /** Takes over what the server has stored. Edits made meanwhile stay. */
  function load(stored: Draft) {
    if (isEdited()) return
    if (isRef(draft)) draft.value = { ...draft.value, ...stored }
    else Object.assign(draft, stored)
    kept.value = textOf()
  }

  useLeaveGuard(isEdited, confirm ? { confirm } : { save, stays })
  return { save, write, load, isEdited }
}
