import type { Ref } from 'vue'
import { sendChosen } from '@/common/pictures/chosenPictures'
import { isPictureLost } from '@/common/pictures/outgoingPictures'
import type { UploadSource } from '@/common/pictures/upload'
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

  const pick = async (count = 1) => sendChosen(await choose(count), uploadSource, page)

  /** Adds pictures up to `max`. They take the places of those that the phone has lost first. */
  async function addTo(pictures: Ref<string[]>, max: number) {
    const left = [...(await pick(max - pictures.value.filter((address) => !isPictureLost(address)).length))]
    const filled = pictures.value.map((address) => (isPictureLost(address) && left.shift()) || address)
    pictures.value = [...filled, ...left]
  }

  return { pick, addTo }
}
