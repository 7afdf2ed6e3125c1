import { computed, onScopeDispose, reactive, ref } from 'vue'
import { useDelay } from '@/composables/useDelay'
import { listenToSpeech } from '@/platform/speech'
import { onPageHide } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/** How long to wait after the end of a dictation for the final text of the last words. */
const LAST_WORDS_MS = 500

/** Adds dictated text to the end of a text, with a comma between them if the text ends in a letter or digit. */
const joined = (text: string, heard: string) =>
  /[\p{L}\p{N}]$/u.test(text) ? `${text}，${heard}` : text + heard

/** Lets the doctor dictate into a form with several texts. What is heard is added to the end of one of them. */
export function useDictation<Field extends string>(texts: Record<Field, string>) {
  const field = ref<Field>()
  const recognised = ref('')
  const partial = ref('')
  const heard = computed(() => recognised.value + partial.value)
  const wait = useDelay()
  let stopListening: (() => void) | undefined

  function cancel() {
    stopListening?.()
    stopListening = field.value = undefined
  }

  function keep() {
    const name = field.value
    if (name && heard.value) texts[name] = joined(texts[name], heard.value)
    cancel()
  }

  function hear(final: string, pending: string) {
    if (!field.value) return
    recognised.value += final
    partial.value = pending
  }

  function start(name: Field) {
    cancel()
    recognised.value = partial.value = ''
    field.value = name
    stopListening = listenToSpeech({
      onPartial: (text) => hear('', text),
      onResult: (text) => hear(text, ''),
      onError() {
        keep()
        msg('语音识别不可用，请检查麦克风权限和网络')
      },
    })
  }

  async function finish() {
    const session = stopListening
    if (partial.value) await wait(LAST_WORDS_MS)
    if (session === stopListening) keep()
  }

  onPageHide(keep)
  onScopeDispose(cancel)
  return reactive({ field, heard, start, finish, cancel })
}
