import type { InjectionKey } from 'vue'
import type { ChoiceValue } from './choice'

/** How a `QmRadio` reaches the group around it. */
export const RADIO_GROUP: InjectionKey<{
  isChosen: (name: ChoiceValue) => boolean
  choose: (name: ChoiceValue) => void
}> = Symbol('radio group')
