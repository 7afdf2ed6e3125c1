import { computed, nextTick, ref } from 'vue'

/**
 * A field whose text is read as something else, such as a number. While it is typed it stays as it was typed, or the
 * caret would jump and a word that is being composed would double; once it is left, it shows what was read.
 */
export function useTypedText(
  value: () => string,
  read: (typed: string) => string,
  take: (text: string) => void,
) {
  const typed = ref<string>()
  /** A text that the parent does not accept disappears. */
  const shown = computed(() =>
    typed.value !== undefined && read(typed.value) === value() ? typed.value : value(),
  )

  async function type({ target }: Event) {
    const field = target as HTMLInputElement
    typed.value = field.value
    take(read(field.value))
    await nextTick()
    if (field.value !== shown.value) field.value = shown.value
  }

  return { shown, type, leave: () => (typed.value = undefined) }
}
