import type { InjectionKey, Ref } from 'vue'

/** The place for a tab's main action, beside the buttons that end the page. */
export const FOOT_ACTION: InjectionKey<Readonly<Ref<HTMLElement | null>>> = Symbol('foot action')
