import { getCurrentInstance, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** A text that lies beside a form, so that the doctor can take from it what he needs. */
export interface SideNoteContent {
  title: string
  text: string
  pictures?: string[]
  /** Puts the text away. */
  drop?: () => unknown
}

interface Shelf {
  texts: (() => SideNoteContent[])[]
  isShown: boolean
}

const SHELF: InjectionKey<Shelf> = Symbol('beside the form')
const shelves = new WeakMap<object, Shelf>()

/** Lays texts beside the form of this component. Several forms on one page or sheet share one shelf. */
export function addSideNotesOf(texts: () => SideNoteContent[]) {
  const host = getCurrentInstance()
  if (!host) return
  const shelf = shelves.get(host) ?? shallowReactive<Shelf>({ texts: shallowReactive([]), isShown: false })
  shelves.set(host, shelf)
  shelf.texts.push(texts)
  provide(SHELF, shelf)
}

/**
 * For the page or sheet that holds the form. The outermost one shows the texts, and those that open from the form do
 * not.
 */
export function useBesideTexts() {
  const shelf = inject(SHELF, undefined)
  if (!shelf || shelf.isShown) return () => []
  shelf.isShown = true
  onScopeDispose(() => (shelf.isShown = false))
  return () => shelf.texts.flatMap((texts) => texts())
}
