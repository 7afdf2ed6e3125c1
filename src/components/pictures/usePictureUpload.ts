import { until } from '@vueuse/core'
import type { Ref } from 'vue'
import { endUploads, isLost, sendPicture } from '@/common/outgoingPictures'
import { uploadPicture, type UploadSource } from '@/common/upload'
import { pickPictures } from '@/platform/pictures'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { usePermissions } from '../permission/usePermissions'

/**
 * Lets the doctor choose pictures: `const { pick } = usePictureUpload('DiseaseRecord')`, then
 * `const [picture] = await pick()`. It gives their addresses at once and in the order of choice, while they upload.
 * Put these into the form like any other address, and an `UploadState` over each picture. `request` waits for them.
 */
export function usePictureUpload(uploadSource: UploadSource = 'Communication') {
  const permissions = usePermissions()
  const page = usePage()

  async function pick(count = 1): Promise<string[]> {
    if (!(await permissions.forPictures())) return []
    const picked = await pickPictures({ count })
    const surplus = picked.length - count
    if (surplus > 0) msg(`最多选择${count}张，其余${surplus}张未上传`)
    const chosen = picked
      .slice(0, count)
      .map((picture) =>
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
    const chosen = await pick(max - pictures.value.filter((address) => !isLost(address)).length)
    const filled = pictures.value.map((address) => (isLost(address) && chosen.shift()) || address)
    pictures.value = [...filled, ...chosen]
  }

  return { pick, addTo }
}
