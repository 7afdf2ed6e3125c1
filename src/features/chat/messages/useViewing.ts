import { reactive, ref } from 'vue'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { usePreviewImage } from '@/components/preview/usePreviewImage'
import { useVoicePlayer } from '@/components/voice/useVoicePlayer'
import { useLayer } from '@/composables/useLayer'
import type { ImMessage } from '../api'

export type Viewing = ReturnType<typeof useViewing>

/**
 * Shows the pictures and plays the recordings of a list of messages. This is not part of the cards, which are removed
 * when they scroll out of sight.
 */
export function useViewing(messages: () => readonly ImMessage[], onSeen?: (message: ImMessage) => unknown) {
  /** The messages whose pictures are in the viewer; empty if the pictures are not from messages of the list. */
  let viewed: readonly ImMessage[] = []
  const preview = usePreviewImage({
    onShow: (position) => viewed[position] && onSeen?.(viewed[position]),
  })
  const player = useVoicePlayer()
  const recordsSheet = useLayer(() => import('./RecordsSheet.vue'))
  const voiceId = ref<string>()
  /** The transcripts that were requested, by message id. An empty text means that the request failed. */
  const transcripts = reactive(new Map<string, { text?: string }>())

  function openPictures(pictures: readonly string[], index = 0, shown: readonly ImMessage[] = []) {
    if (!pictures[index]) return
    viewed = shown
    preview.open(pictures, index)
    preview.swiperChange()
  }

  /** Opens a picture message among all those of the list. */
  function openPicture(message: ImMessage) {
    const listed = messages().filter(({ msgType, content }) => msgType === 'Picture' && content)
    const index = listed.findIndex(({ id }) => id === message.id)
    // A picture that is not sent yet is not in the list, and is shown alone.
    if (index < 0) return openPictures([message.content ?? ''])
    openPictures(
      listed.map(({ content = '' }) => content),
      index,
      listed,
    )
  }

  function playVoice({ id, content = '' }: ImMessage) {
    if (voiceId.value !== id) player.stop()
    voiceId.value = id
    player.toggle(content)
  }

  async function translateText({ id, msgExtData }: ImMessage) {
    if (transcripts.has(id)) return
    transcripts.set(id, { text: msgExtData?.text || undefined })
    if (msgExtData?.text) return
    const reply = await request('/im-message/get', { id }, { showError: false }).catch(ignoreNetworkError)
    transcripts.set(id, { text: (reply?.success && reply.data?.msgExtData?.text) || '' })
  }

  return {
    openPictures,
    openPicture,
    playVoice,
    isPlaying: ({ id }: ImMessage) => player.isPlay.value && voiceId.value === id,
    translateText,
    transcriptOf: ({ id }: ImMessage) => transcripts.get(id),
    /** Lists the records that were extracted from a message. */
    openRecords: (medicalRawIds: string[]) =>
      recordsSheet.show(() => ({ medicalRawIds, onClose: recordsSheet.hide })),
  }
}
