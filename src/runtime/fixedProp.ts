import { getCurrentInstance, watch } from 'vue'

/**
 * Reads a prop that never changes while its component lives: for another value, the parent must create a new component,
 * mostly by a `:key`. If the `:key` was forgotten, this throws, or the doctor would act on a plan or patient that is no
 * longer on the screen.
 */
export function fixedProp<Value>(read: () => Value): Value {
  const component = getCurrentInstance()?.type.__name
  watch(read, () => {
    throw new Error(`${component} reads a prop only once, and now it has changed: give ${component} a :key`)
  })
  return read()
}
