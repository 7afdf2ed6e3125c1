import { useTimeoutFn } from '@vueuse/core'
import { onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { formatDate, nowText } from '@/common/dates'
import { hasShapeOf } from '@/common/edits/drafts'
import { readStoredForm, storeForm, type StoredForm, type UnsentNotice } from '@/common/edits/storedForms'
import { resumeUploads } from '@/common/pictures/chosenPictures'
import { checkLogin } from '@/common/server/session'
import { noteResumed } from '@/common/server/unansweredCalls'
import { bringUp } from '@/runtime/navigation'
import { onPageHide, usePage, type Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { useScreen } from './useScreen'
import { teamIdOf } from './useTeam'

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
 * For a document that must not be half written in two places: if a page further down has unsaved changes of it, that
 * page comes up in place of this one.
 */
export function useSingleEditor(name: string) {
  const page = usePage()
  const lower = openDrafts.get(name)?.findLast(({ draft }) => draft())?.page
  if (lower) onMounted(() => bringUp(lower, page))
}

/** A draft is stored once nothing was typed for so long. */
const PAUSE_MS = 300

/** What the first screen says of this page's form, should it have to name it. */
export const unsentNoticeOf = (page: Page, changes?: Partial<UnsentNotice>): UnsentNotice => ({
  what: page.title ?? '',
  since: Date.now(),
  to: page.address,
  team: teamIdOf(page),
  platform: useStore().userPlatform?.platform,
  ...changes,
})

/** The day is named, since "明天停诊" means something else by now. */
export const restoredText = (since: string) => `已恢复${formatDate(since, 'M月D日')}未保存的内容`

export interface UnsavedOptions<Unsaved = object> {
  /** An example of the shape. What an older version of the app has stored in another shape is dropped. */
  like?: object
  /** Whether the draft stays for the next visit when the page is left. */
  isKept?: () => boolean
  /** False as long as the doctor can't see the draft. */
  isShown?: () => boolean
  /**
   * The part of the draft that the doctor has written himself. The draft's day is that of the last change in this part.
   */
  written?: (unsaved: Unsaved) => unknown
  /**
   * Set from the tap that submits the form until the server has it. It is stored with the edits, and comes back with
   * them.
   */
  submitted?: Ref<UnsentNotice | undefined>
  /** Tells the doctor that an ended app has left something, as soon as that is certain. */
  announce?: (text: string) => unknown
}

/**
 * Stores what is unsaved on this page, should the app end, until the page is saved or left, and gives what an ended app
 * has left. `name` must say what the page is about, and be the same on every way to it. If the pages of two patients
 * have one name all the same, each patient's text still waits for his own page.
 */
export function useUnsaved<Unsaved extends object>(
  name: string,
  unsaved: () => Unsaved | undefined,
  {
    like = {},
    isKept = () => false,
    isShown = () => true,
    written = (all) => all,
    submitted = ref(),
    announce = msg,
  }: UnsavedOptions<Unsaved> = {},
) {
  const page = usePage()
  const screen = useScreen()
  // A picker always starts from what its opener gives it.
  if (!name || page.isPicker) return undefined

  const others = openDrafts.get(name) ?? []
  const { patientId } = page.query
  const found = others.length ? undefined : readStoredForm(name)
  const isOthers = !!patientId && !!found?.patientId && found.patientId !== patientId
  const [stored, withheld] = isOthers ? [undefined, found] : [found]
  const left = stored && hasShapeOf(like, stored.unsaved) ? (stored.unsaved as Unsaved) : undefined
  const textOf = (state: Unsaved) => JSON.stringify(written(state))
  let latest = left && textOf(left)
  let since = (left && stored?.since) || nowText()
  submitted.value ??= left && stored?.submitted
  /** Edits from an earlier visit stay stored until the page has taken them over. */
  let hasBegun = false
  function draft() {
    const now = unsaved()
    hasBegun ||= !!now
    const kept = hasBegun ? now : left
    const text = kept && textOf(kept)
    if (text !== latest) since = nowText()
    latest = text
    // On a weak line the patient's name may come after the tap.
    const matter = submitted.value && { whom: page.owner?.name, ...submitted.value }
    return kept ? { unsaved: kept, since, submitted: matter, patientId } : withheld
  }
  const own = { page, draft }
  openDrafts.set(name, [...others, own])
  const newest = () => newestOf(openDrafts.get(name))
  /** A phone ends an app in the background without a word. A closed page stores nothing more: after "不保存" it would be back. */
  function store() {
    stop()
    if (page.place !== 'gone') storeForm(name, newest())
  }
  const { start, stop } = useTimeoutFn(store, PAUSE_MS, { immediate: false })
  // A draft that was sent must not come back.
  watch(newest, (grown) => (grown ? start() : store()), { deep: true })
  // It may hold what no watcher sees, such as the ticks that a case file keeps in storage.
  onPageHide(store)
  function end() {
    const stillOpen = openDrafts.get(name)?.filter((other) => other !== own) ?? []
    openDrafts.set(name, stillOpen)
    // A doctor who has seen the draft and keeps it for another visit knows that it has not gone out.
    if (isShown()) submitted.value = undefined
    storeForm(name, (isKept() && draft()) || newestOf(stillOpen) || withheld)
  }
  // A sheet may close while its page stays.
  onBeforeUnmount(() => page.place === 'gone' || end())
  // The page that takes this one's place may hold the same form, and is set up before this one is unmounted.
  watch(
    () => page.place === 'gone',
    (gone) => gone && end(),
    { flush: 'sync' },
  )
  if (left) {
    // The stored text is for its doctor alone.
    checkLogin()
    if (stored?.submitted) noteResumed(page, Number(stored.submitted.since))
    resumeUploads(left, page)
    void screen.onTop(() => announce(restoredText(since)))
  }
  return left
}
