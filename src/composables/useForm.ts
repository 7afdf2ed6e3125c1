import {
  getCurrentScope,
  isRef,
  ref,
  shallowRef,
  toValue,
  unref,
  type MaybeRef,
  type MaybeRefOrGetter,
} from 'vue'
import { copyOf } from '@/common/json'
import { missingPictures, missingText, readyToSend } from '@/common/outgoingPictures'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { useFinish, type FinishOptions } from './useFinish'
import { useLeaveGuard, type LeaveOptions } from './useLeaveGuard'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'
import { useUnsavedFields } from './useUnsavedFields'

export interface FormOptions<Draft> extends FinishOptions {
  /** What the toast says once the server has said yes. */
  done?: MaybeRefOrGetter<string | undefined>
  /** Saving keeps the page open, unless the doctor was going back. */
  stays?: boolean
  /**
   * What must be clear before anything is written, such as a question or an upload; true goes on. It is asked again
   * about what is edited while pictures are on their way. Whoever leaves meanwhile has ended the save.
   */
  prepare?: (draft: Draft) => unknown
  /** In place of "保存并离开" or "暂不保存". */
  question?: LeaveOptions['question']
  /** What else has not arrived yet, such as "1个视频"; pictures are counted by themselves. */
  alsoMissing?: (draft: Draft) => string
  /** What counts as edited, if not the whole draft does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
  /**
   * Under what name the edits are found again should the app end, if not the page's address: that must name the patient,
   * and be the same on every way to the form. Empty for a form that is not to be found again.
   */
  draftKey?: string
}

/**
 * A screen that is filled in, saved and left. `send` checks the draft, writes it, and resolves with true only
 * when the server has it; then the page leaves, unless more was typed meanwhile. Whoever goes back with
 * unsaved edits is asked first, unless they are on their way to the server.
 */
export function useForm<Draft extends object>(
  draft: MaybeRef<Draft>,
  send: (draft: Draft) => unknown,
  {
    done = '保存成功',
    delay,
    leave,
    stays,
    prepare,
    question,
    alsoMissing = () => '',
    edits = (all) => all,
    draftKey,
  }: FormOptions<Draft> = {},
) {
  const textOf = () => JSON.stringify(edits(unref(draft)))
  const now = () => ({ text: textOf(), draft: copyOf(unref(draft)) })
  /** What the server has. */
  const kept = shallowRef(now())
  /** What the server is being sent. */
  const sent = ref<string>()
  const isEdited = () => textOf() !== kept.value.text
  const scope = getCurrentScope()
  const finish = useFinish()
  const page = usePage()
  const screen = useScreen()

  /** What was typed or picked during the save stays, and is still unsaved. */
  async function leaveUnlessEdited() {
    await screen.pickerClosed()
    if (!isEdited()) await (leave ?? screen.leave)()
  }

  let leaves = false
  async function sendOnce() {
    if (!pageTextsFit(page)) return false
    const check = () => (prepare ? prepare(unref(draft)) : true)
    if ((prepare || missing()) && (!(await readyToSend(textOf, check)) || !scope?.active)) return false
    const going = now()
    sent.value = going.text
    try {
      if ((await send(unref(draft))) !== true) return false
      kept.value = going
      leaves = page.leavesWhenSaved
      return true
    } finally {
      sent.value = undefined
    }
  }

  /** Shared by a save and a step that goes on, so that the draft is not sent twice at a time. */
  let sending: Promise<boolean> | undefined
  const put = () => (sending ??= sendOnce().finally(() => (sending = undefined)))

  /**
   * Only saves, for a button such as "下一步": `if (await write()) screen.open(…)`. Resolves with true once the server has
   * the draft, but not if the doctor has chosen to leave meanwhile.
   */
  async function write() {
    const asksToLeave = isEdited()
    return (await put()) && !save.busy && !leaves && !(asksToLeave && page.place === 'gone')
  }

  /** Resolves with true once all is saved and the page has left. */
  const save = useSubmit(async () => {
    if (!(await put())) return false
    await finish(toValue(done), stays ? { delay: 0, leave: () => {} } : { delay, leave: leaveUnlessEdited })
    return !isEdited()
  })

  function assign(fields?: Partial<Draft>) {
    if (isRef(draft)) draft.value = { ...draft.value, ...fields }
    else Object.assign(draft, fields)
  }

  const unsaved = useUnsavedFields(draftKey ?? page.address, draft, () => kept.value.draft, isEdited)
  if (unsaved.found) assign(unsaved.found)

  /** Takes over what the server has stored. Edits made meanwhile stay, and those that an ended app has left. */
  function load(stored: Draft) {
    const left = unsaved.take()
    if (isEdited() && !left) return
    assign(stored)
    kept.value = now()
    if (left) assign(left)
  }

  const missing = () => missingPictures(textOf()).length
  /** What still waits for its pictures has not gone out. */
  const isSent = () => sent.value === textOf() && !missing()
  useLeaveGuard(isEdited, {
    save,
    question,
    isSent,
    missing: () => [missingText(textOf()), alsoMissing(unref(draft))].filter(Boolean).join('、'),
  })
  return { save, write, load, isEdited }
}
