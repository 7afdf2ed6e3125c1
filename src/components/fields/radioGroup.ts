import type { InjectionKey } from 'vue'
import type { ChoiceValue } from './choice'

/** The key under which a `QmRadioGroup` provides its choice to each `QmRadio` inside it. */
export const RADIO_GROUP: InjectionKey<{
  isChosen: (name: ChoiceValue) => boolean
  choose: (name: ChoiceValue) => void
}> = Symbol('radio group')
