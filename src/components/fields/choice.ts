export type ChoiceValue = string | number | boolean

export interface SubOption {
  name: string
  val: number
}

export interface ChoiceOption<Value extends ChoiceValue = ChoiceValue> {
  name: string
  val: Value
  /** A second level, of which several may be chosen. */
  child?: readonly SubOption[]
}

/** A confirmed single choice; the sub-options are in ascending order. */
export interface Choice<Option extends ChoiceOption = ChoiceOption> {
  val: Option['val']
  item: Option
  childVal: number[]
  childItem: SubOption[]
}

export function choiceOf<Option extends ChoiceOption>(item: Option, childVals: number[]): Choice<Option> {
  const childItem = (item.child ?? [])
    .filter(({ val }) => childVals.includes(val))
    .sort((a, b) => a.val - b.val)
  return { val: item.val, item, childVal: childItem.map(({ val }) => val), childItem }
}

/** The reason why a single choice can't be confirmed. Only "自定义" (0) insists on its sub-options. */
export function choiceFault(choice: Choice | undefined, childTip: string) {
  if (!choice) return '请选择'
  const { child } = choice.item
  if (child?.length === 0) return childTip
  if (child && choice.val === 0 && !choice.childVal.length) return '请选择补充项'
}
