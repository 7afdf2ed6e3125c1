import { getCurrentInstance, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** A text that lies beside a form, so that the doctor can take from it what he needs. */
export interface BesideText {
  title: string
  text: string
  pictures?: string[]
  /** Puts it away. */
  drop?: () => unknown
}

interface Shelf {
  texts: (() => BesideText[])[]
  isShown: boolean
}

const SHELF: InjectionKey<Shelf> = Symbol('beside the form')
const shelves = new WeakMap<object, Shelf>()

/** A page or sheet with several forms has one shelf for all. */
export function layBeside(texts: () => BesideText[]) {
  const host = getCurrentInstance()
  if (!host) return
  const shelf = shelves.get(host) ?? shallowReactive<Shelf>({ texts: shallowReactive([]), isShown: false })
  shelves.set(host, shelf)
  shelf.texts.push(texts)
  provide(SHELF, shelf)
}

/** For the page or sheet that holds the form: the first one shows it, and none of those that open from the form. */
export function useBesideTexts() {
  const shelf = inject(SHELF, undefined)
  if (!shelf || shelf.isShown) return () => []
  shelf.isShown = true
  onScopeDispose(() => (shelf.isShown = false))
  return () => shelf.texts.flatMap((texts) => texts())
}
