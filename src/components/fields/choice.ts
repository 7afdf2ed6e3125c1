export type ChoiceValue = string | number | boolean

export interface SubOption {
  name: string
  val: number
}

/** An option of a picker. */
export interface ChoiceOption<Value extends ChoiceValue = ChoiceValue> {
  name: string
  val: Value
  /** The sub-options, of which several may be chosen. */
  child?: readonly SubOption[]
}

/**
 * What the doctor has confirmed in a picker for a single choice: the option, and its chosen sub-options in ascending
 * order.
 */
export interface Choice<Option extends ChoiceOption = ChoiceOption> {
  val: Option['val']
  item: Option
  childVal: number[]
  childItem: SubOption[]
}

/** Makes the confirmed choice from an option and the values of its chosen sub-options. */
export function choiceOf<Option extends ChoiceOption>(item: Option, childVals: number[]): Choice<Option> {
  const childItem = (item.child ?? [])
    .filter(({ val }) => childVals.includes(val))
    .sort((a, b) => a.val - b.val)
  return { val: item.val, item, childVal: childItem.map(({ val }) => val), childItem }
}

/** The text that says why a single choice can't be confirmed yet. Only the option "自定义" (0) insists on a sub-option. */
export function choiceFault(choice: Choice | undefined, childTip: string) {
  if (!choice) return '请选择'
  const { child } = choice.item
  if (child?.length === 0) return childTip
  if (child && choice.val === 0 && !choice.childVal.length) return '请选择补充项'
}
