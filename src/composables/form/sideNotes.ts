import { getCurrentInstance, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** A side note: a text shown next to a form, from which the doctor can copy. */
export interface SideNoteContent {
  title: string
  text: string
  pictures?: string[]
  /** Removes the side note. */
  drop?: () => unknown
}

interface Shelf {
  texts: (() => SideNoteContent[])[]
  isShown: boolean
}

const SHELF: InjectionKey<Shelf> = Symbol('beside the form')
const shelves = new WeakMap<object, Shelf>()

/** Shows side notes next to the form of this component. Several forms on one page or sheet share one list of notes. */
export function addSideNotesOf(texts: () => SideNoteContent[]) {
  const host = getCurrentInstance()
  if (!host) return
  const shelf = shelves.get(host) ?? shallowReactive<Shelf>({ texts: shallowReactive([]), isShown: false })
  shelves.set(host, shelf)
  shelf.texts.push(texts)
  provide(SHELF, shelf)
}

/**
 * The side notes, for the page or sheet that holds the form. Only the outermost one shows them: sheets that open from
 * the form get none.
 */
export function useSideNotes() {
  const shelf = inject(SHELF, undefined)
  if (!shelf || shelf.isShown) return () => []
  shelf.isShown = true
  onScopeDispose(() => (shelf.isShown = false))
  return () => shelf.texts.flatMap((texts) => texts())
}
