import { computed, reactive, shallowReactive } from 'vue'
import { getGuid } from '@/common/guid'
import { getUserId } from '@/common/signIn'
import { outgoingPicture } from '@/common/outgoingPictures'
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
  const msgExtData = { voiceTime: seconds }
  return stored && { msgType: 'Voice', msgExtData, content: stored.url, messageCode: getGuid() }
}

const pictureMessage = (content: string): OutgoingMessage => ({
  msgType: 'Picture',
  msgExtData: {},
  content,
  messageCode: getGuid(),
})

/** By user and chat, for its page can close before a send fails. */
const unsent = shallowReactive(new Map<string, Parcel[]>())

/** Sends recordings and pictures. What fails is kept until the doctor sends it again or gives it up. */
export function useMedia() {
  const chat = useChat()
  const { pick } = usePictureUpload('Communication')
  const key = [getUserId(), chat.room.patientId, chat.room.teamId].join()
  const parcels = () => unsent.get(key) ?? []

  async function deliver(parcel: Parcel) {
    parcel.outgoing ??= parcel.voice && (await voiceMessage(parcel.voice))
    if (!parcel.outgoing || !(await chat.send(parcel.outgoing))) unsent.set(key, [...parcels(), parcel])
  }

  function discard() {
    const dropped = parcels()
    unsent.delete(key)
    return dropped
  }

  chat.onArrived(({ messageCode }) => {
    const waits = ({ outgoing }: Parcel) => !outgoing || outgoing.messageCode !== messageCode
    unsent.set(key, parcels().filter(waits))
  })

  return reactive({
    failed: computed(() => parcels().length > 0),
    sendVoice: (voice: RecordedVoice) => deliver({ voice }),
    async sendPictures() {
      for (const address of await pick(MAX_PICTURES))
        void outgoingPicture(address)
          ?.send()
          .then(() => deliver({ outgoing: pictureMessage(address) }))
    },
    resend: () => Promise.all(discard().map(deliver)),
    discard,
  })
}
