import { getCurrentScope } from 'vue'
import { passesAll, type Verdict } from '@/common/edits/checks'
import { keepOwnText, openConflicts } from '@/common/edits/versions'
import { comparableJson } from '@/common/json'
import { pendingPictures, uploadPendingPictures } from '@/common/pictures/outgoingPictures'
import { isSigningIn } from '@/common/server/session'
import { showFault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import { msg, toast } from '@/runtime/toast'
import { runCancellable } from '@/runtime/cancellableSends'
import { useDelay } from '../useDelay'
import type { EditsOptions, EditedRecord, Prepare } from '../useForm'
import { useOverwriteQuestion } from '../useOverwriteQuestion'
import { useScreen } from '../useScreen'
import type { HeldVersions } from './useVersions'

/** How long to wait for the toast with which a failed call shows its reason, in ms: a little longer than it takes. */
const REASON_MS = 300

/**
 * The checks that a draft passes before it is sent, and every question that they ask. The checks don't know each other:
 * a new rule is a new function in the list at the end, and `passesAll` decides which checks run again after which
 * verdict.
 */
export function useChecks<Draft extends object>(held: HeldVersions<Draft>, options: EditsOptions<Draft>) {
  const { versions, setVersions, load, isEditable, tellClosed, outcomeNow, knownOutcome } = held
  const { record, names, texts, faultOf } = options
  const page = usePage()
  const screen = useScreen()
  const scope = getCurrentScope()
  const wait = useDelay()
  const mayOverwrite = useOverwriteQuestion({ names, texts })

  /** Whether every text fits its field, and nothing is wrong or missing. If not, the page scrolls to the fault. */
  function isComplete() {
    if (!pageTextsFit(page)) return false
    const fault = faultOf?.(versions().shown)
    if (fault) showFault(fault)
    return !fault
  }

  /**
   * Runs `prepare`, which may ask the doctor. `agreed` holds the questions that he has confirmed during this save: they
   * are not asked again. A rule with questions of its own is another `isAgreed` in the list.
   */
  async function isAgreed(
    prepare: Prepare<Draft>,
    agreed: Set<string>,
    mayGoOn: () => Promise<boolean>,
  ): Promise<Verdict> {
    const before = agreed.size
    const isReady = await prepare(versions().shown, async (question, ask = () => screen.ask(question)) => {
      const words = comparableJson(question)
      if (agreed.has(words)) return true
      if (!(await mayGoOn()) || !(await ask())) return false
      agreed.add(words)
      return true
    })
    if (isReady !== true) return undefined
    return agreed.size > before ? 'late' : true
  }

  async function uploadPictures(mayGoOn: () => Promise<boolean>): Promise<Verdict> {
    const content = () => versions().shown
    if (!pendingPictures(content()).length) return true
    return (await uploadPendingPictures(content, page, mayGoOn)) && 'late'
  }

  /** Reads the record again, and merges it into the draft. False if the record can't be read. */
  async function mergeNewest(record: EditedRecord<Draft>, mayGoOn: () => Promise<boolean>): Promise<Verdict> {
    const former = comparableJson(record.stored())
    const meant = knownOutcome()
    const told = toast.value
    const stored = await record.reload()
    if (!(await mayGoOn())) return undefined
    if (!stored) {
      // A failed call shows its reason a moment later, and so may the page or the sign-in screen. If no toast has come
      // by then, the record may be deleted.
      void wait(REASON_MS).then((isOpen) => {
        const isTold = isSigningIn() || (toast.value && toast.value !== told)
        if (isOpen && !isTold) msg('未能保存，这份记录暂时无法读取或已被删除')
      })
      return false
    }
    load(stored)
    // When the doctor tapped save he saw the earlier outcome of the form, such as an evaluation's conclusion. A new one
    // has to be confirmed, even if he has edited nothing.
    if (meant !== outcomeNow()) setVersions({ ...versions(), meant })
    return comparableJson(record.stored()) === former || 'changed'
  }

  /** Whether the record can still be edited. If somebody has closed it, the doctor reads why nothing can be saved. */
  function isStillOpen() {
    if (!isEditable()) void tellClosed([])
    return isEditable()
  }

  /** If somebody else has changed the same fields, asks the doctor whether his text may replace theirs. */
  async function resolveConflicts(): Promise<Verdict> {
    // The record may be read again while the question is open, so the version that the doctor is asked about is kept
    // here.
    const { stored } = versions()
    const asked = openConflicts(versions(), options)
    if (!(await mayOverwrite(asked))) return undefined
    setVersions(keepOwnText(versions(), stored))
    return asked.length ? 'late' : true
  }

  /** If other people's changes have altered the form's `outcome`, asks the doctor whether to save it so. */
  async function isMeant(): Promise<Verdict> {
    if (versions().meant === undefined) return true
    const content = `这份记录刚刚在别处被改过，合并后为“${outcomeNow() || '--'}”，确定保存吗？`
    if (!(await screen.ask({ content, confirmText: '确定保存', cancelText: '暂不保存' }))) return undefined
    setVersions({ ...versions(), meant: undefined })
    return 'late'
  }

  /** Resolves with true once the draft may be sent, and with undefined if the doctor has stopped the save. */
  const mayGoOut = (prepare: Prepare<Draft>) =>
    runCancellable(page, (mayGoOn) => {
      /** The questions that the doctor has confirmed during this save. */
      const agreed = new Set<string>()
      const checks = [
        isComplete,
        () => isAgreed(prepare, agreed, mayGoOn),
        () => uploadPictures(mayGoOn),
        ...(record ? [() => mergeNewest(record, mayGoOn), isStillOpen, resolveConflicts, isMeant] : []),
      ]
      return passesAll(
        checks.map((check) => async () => ((await mayGoOn()) && scope?.active ? check() : undefined)),
      )
    })

  return { isComplete, mayGoOut }
}
