import { useTimeoutFn } from '@vueuse/core'
import { onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { formatDate, nowText } from '@/common/dates'
import { hasShapeOf } from '@/common/edits/drafts'
import { readStoredForm, storeForm, type StoredForm, type UnsentNotice } from '@/common/edits/storedForms'
import { resumeUploads } from '@/common/pictures/chosenPictures'
import { checkLogin } from '@/common/server/session'
import { bringUp, livePages } from '@/runtime/navigation'
import { onPageHide, usePage, type Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useScreen } from './useScreen'

/**
 * The drafts of all open pages, by their names. Where the same form is open twice, the upper page's draft is stored, or
 * the lower one's if the upper page has none.
 */
const openDrafts = new Map<string, OpenDraft[]>()
interface OpenDraft {
  page: Page
  draft: () => StoredForm | undefined
}

const newestOf = (drafts: OpenDraft[] = []) => drafts.map(({ draft }) => draft()).findLast(Boolean)

/**
 * For a document that must not be edited on two pages at once: if a page further down has unsaved changes of the
 * document, that page comes up in place of this one.
 */
export function useSingleEditor(name: string) {
  const page = usePage()
  const lower = openDrafts.get(name)?.findLast(({ draft }) => draft())?.page
  if (lower) onMounted(() => bringUp(lower, page))
}

/** How long nothing must be typed before a draft is stored, in ms. */
const PAUSE_MS = 300

/** The toast for a restored draft. It names the day, since a text such as "明天停诊" means something else by now. */
export const restoredText = (since: string) => `已恢复${formatDate(since, 'M月D日')}未保存的内容`

export interface LocalDraftOptions<Unsaved = object> {
  /**
   * An example of the draft's shape. A draft that an older version of the app has stored in another shape is dropped.
   */
  like?: object
  /** Whether the draft stays stored for the next visit when the page is left. */
  isKept?: () => boolean
  /** Whether the doctor can see the draft. */
  isShown?: () => boolean
  /** The doctor's own part of the draft. The date of the draft is that of the last change in this part. */
  written?: (unsaved: Unsaved) => unknown
  /**
   * The form's entry in the list of unsent items, from the tap that submits the form until the server has it. Stored
   * and restored with the edits.
   */
  submitted?: Ref<UnsentNotice | undefined>
  /** Tells the doctor that a draft was restored, as soon as that is certain. */
  announce?: (text: string) => unknown
}

/**
 * Stores the unsaved draft of this page in case the app ends, until the page is saved or closed. Returns the draft that
 * was left when the app ended, if there is one. `name` must identify what the page is about, and be the same however
 * the page was opened. If the pages of two patients still have the same name, each draft waits for the page of its
 * patient.
 */
export function useLocalDraft<Unsaved extends object>(
  name: string,
  unsaved: () => Unsaved | undefined,
  {
    like = {},
    isKept = () => false,
    isShown = () => true,
    written = (all) => all,
    submitted = ref(),
    announce = msg,
  }: LocalDraftOptions<Unsaved> = {},
) {
  const page = usePage()
  const screen = useScreen()
  // A picker stores no draft: it always starts from what its opener gives it.
  if (!name || page.isPicker) return undefined

  /** Whether the page has closed. A tab that does not show is still open, with all that was typed there. */
  const hasClosed = () => page.place === 'gone' && !livePages.value.includes(page)
  const others = openDrafts.get(name) ?? []
  const { patientId } = page.query
  const found = others.length ? undefined : readStoredForm(name)
  const isOthers = !!patientId && !!found?.patientId && found.patientId !== patientId
  const [stored, withheld] = isOthers ? [undefined, found] : [found]
  const restoredDraft = stored && hasShapeOf(like, stored.unsaved) ? (stored.unsaved as Unsaved) : undefined
  const textOf = (state: Unsaved) => JSON.stringify(written(state))
  let latest = restoredDraft && textOf(restoredDraft)
  let since = (restoredDraft && stored?.since) || nowText()
  submitted.value ??= restoredDraft && stored?.submitted
  /** Whether the page has taken over the edits from an earlier visit. Until then they stay stored as they are. */
  let hasBegun = false
  function draft() {
    const now = unsaved()
    hasBegun ||= !!now
    const kept = hasBegun ? now : restoredDraft
    const text = kept && textOf(kept)
    if (text !== latest) since = nowText()
    latest = text
    // Takes the patient's name as it is now: on a slow connection it may load after the tap.
    const notice = submitted.value && { whom: page.person?.name, ...submitted.value }
    return kept ? { unsaved: kept, since, submitted: notice, patientId } : withheld
  }
  const own = { page, draft }
  openDrafts.set(name, [...others, own])
  const newest = () => newestOf(openDrafts.get(name))
  /** Stores the draft now, unless the page has closed: a draft that was given up with "不保存" must not come back. */
  function store() {
    stop()
    if (!hasClosed()) storeForm(name, newest())
  }
  const { start, stop } = useTimeoutFn(store, PAUSE_MS, { immediate: false })
  // Stores a growing draft after a pause, but removes a sent one at once: it must not come back.
  watch(newest, (grown) => (grown ? start() : store()), { deep: true })
  // The list of unsent items reads the notice as soon as the form closes.
  watch(submitted, store)
  // Stores the draft when the page hides, since the phone may end an app in the background without notice. The draft
  // may also hold what no watcher sees, such as the ticks that a case file keeps in storage.
  onPageHide(store)
  function end() {
    const stillOpen = openDrafts.get(name)?.filter((other) => other !== own) ?? []
    openDrafts.set(name, stillOpen)
    // Takes the draft off the list of unsent items: a doctor who has seen it, and keeps it for the next visit, knows
    // that it was not sent.
    if (isShown()) submitted.value = undefined
    storeForm(name, (isKept() && draft()) || newestOf(stillOpen) || withheld)
  }
  // Also ends the draft of a form in a sheet, which may close while its page stays.
  onBeforeUnmount(() => hasClosed() || end())
  // Decides what happens to the draft as soon as the page closes. A page that replaces this one may hold the same form,
  // and is set up before this one is unmounted.
  watch(hasClosed, (closed) => closed && end(), { flush: 'sync' })
  if (restoredDraft) {
    // Only the doctor who wrote the draft may read it, and only while signed in.
    checkLogin()
    resumeUploads(restoredDraft, page)
    void screen.onTop(() => announce(restoredText(since)))
  }
  return restoredDraft
}
