import type { InjectionKey, Ref } from 'vue'

/** The key under which a page provides the place of a tab's `FootAdd`, beside the buttons that end the page. */
export const FOOT_ACTION: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('foot action')
