import { until } from '@vueuse/core'
import type { Ref } from 'vue'
import { endUploads, isLost, sendPicture } from '@/common/outgoingPictures'
import { uploadPicture, type UploadSource } from '@/common/upload'
import { usePage } from '@/runtime/page'
import { usePicturePicker } from './usePicturePicker'

/**
 * Lets the doctor choose pictures: `const { pick } = usePictureUpload('DiseaseRecord')`, then
 * `const [picture] = await pick()`. It gives their addresses at once and in the order of choice, while they upload.
 * Put these into the form like any other address, and an `UploadState` over each picture. `request` waits for them.
 */
export function usePictureUpload(uploadSource: UploadSource = 'Communication') {
  const choose = usePicturePicker()
  const page = usePage()

  async function pick(count = 1): Promise<string[]> {
    const chosen = (await choose(count)).map((picture) =>
      sendPicture(picture, (options) => uploadPicture(picture, { uploadSource, ...options })),
    )
    // A draft that is stored on leaving keeps them, so the page has to be through with it.
    void until(() => page.place)
      .toBe('gone', { flush: 'post' })
      .then(() => endUploads(chosen))
    return chosen
  }

  /** Adds pictures up to `max`. They take the places of those that the phone has lost first. */
  async function addTo(pictures: Ref<string[]>, max: number) {
    const left = [...(await pick(max - pictures.value.filter((address) => !isLost(address)).length))]
    const filled = pictures.value.map((address) => (isLost(address) && left.shift()) || address)
    pictures.value = [...filled, ...left]
  }

  return { pick, addTo }
}
