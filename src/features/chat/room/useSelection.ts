import { computed, reactive, ref } from 'vue'
import type { ImMessage } from '../api'
import { kindOf } from '../kinds'
import type { Room } from './useRoom'

/** The ticking of messages for extraction into the records. */
export function useSelection(room: Room, rows: () => readonly ImMessage[]) {
  const active = ref(false)
  const ids = reactive(new Set<string>())

  return reactive({
    active,
    /** The ticked messages, in the order of the list. */
    ticked: computed(() => (ids.size ? rows().filter(({ id }) => ids.has(id)) : [])),
    allows: (message: ImMessage) =>
      active.value && room.bind && !!room.can('IntoTask') && !!kindOf(message).extractable?.(message),
    has: ({ id }: ImMessage) => ids.has(id),
    toggle: ({ id }: ImMessage) => void (ids.delete(id) || ids.add(id)),
    clear: () => ids.clear(),
    enter: () => void (active.value = true),
    leave() {
      active.value = false
      ids.clear()
    },
  })
}
