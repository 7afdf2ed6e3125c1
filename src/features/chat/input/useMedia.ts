import { computed, reactive, shallowRef } from 'vue'
import { uploadVoice } from '@/common/upload'
import { usePictureUpload } from '@/components/pictures/usePictureUpload'
import type { RecordedVoice } from '@/components/voice/useHoldToTalk'
import type { OutgoingMessage } from '../api'
import { useChat } from '../room/useChat'

const MAX_PICTURES = 10

/** A recording until it is uploaded, then its message. */
interface Parcel {
  voice?: RecordedVoice
  outgoing?: OutgoingMessage
}

async function voiceMessage({ file, seconds }: RecordedVoice): Promise<OutgoingMessage | undefined> {
  const stored = await uploadVoice(file)
  return stored && { msgType: 'Voice', msgExtData: { voiceTime: seconds }, content: stored.url }
}

/** Sends recordings and pictures. What fails is kept until the doctor sends it again or gives it up. */
export function useMedia() {
  const chat = useChat()
  const addPictures = usePictureUpload('Communication')
  const unsent = shallowRef<Parcel[]>([])

  async function deliver(parcel: Parcel) {
    parcel.outgoing ??= parcel.voice && (await voiceMessage(parcel.voice))
    if (!parcel.outgoing || !(await chat.send(parcel.outgoing))) unsent.value = [...unsent.value, parcel]
  }

  function discard() {
    const parcels = unsent.value
    unsent.value = []
    return parcels
  }

  chat.onAccepted((sent) => (unsent.value = unsent.value.filter(({ outgoing }) => outgoing !== sent)))

  return reactive({
    failed: computed(() => unsent.value.length > 0),
    sendVoice: (voice: RecordedVoice) => deliver({ voice }),
    sendPictures: () =>
      addPictures({
        count: MAX_PICTURES,
        onEach: ({ url }) => void deliver({ outgoing: { msgType: 'Picture', msgExtData: {}, content: url } }),
      }),
    resend: () => Promise.all(discard().map(deliver)),
    discard,
  })
}
