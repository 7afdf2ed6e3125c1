import { computed, nextTick, ref } from 'vue'

/**
 * A text field whose text is parsed, for example into a number. During typing the field keeps the text as typed, or the
 * cursor would jump and a word that is being composed would double. After that the field shows the parsed value.
 */
export function useTypedText(
  value: () => string,
  read: (typed: string) => string,
  take: (text: string) => void,
) {
  const typed = ref<string>()
  /** The text in the field. A typed text that the parent does not accept disappears. */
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
