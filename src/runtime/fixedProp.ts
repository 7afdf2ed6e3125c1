import { getCurrentInstance, watch } from 'vue'

/**
 * A prop that stays the same for as long as the component lives, because its parent makes it anew for another one, mostly
 * by a `:key`. Should that be forgotten, the doctor would act on a plan or a patient that has left the screen, so this throws.
 */
export function fixedProp<Value>(read: () => Value): Value {
  const component = getCurrentInstance()?.type.__name
  watch(read, () => {
    throw new Error(`${component} reads a prop only once, and now it has changed: give ${component} a :key`)
  })
  return read()
}
