import { useScreen } from '@/composables/useScreen'
import { pickerLacksCamera, pickPictures, takePicture } from '@/platform/pictures'
import { msg } from '@/runtime/toast'
import { usePermissions } from '../permission/usePermissions'

/** Permissions, picker and limit in one call. It gives the files in the order of choice. */
export function usePicturePicker() {
  const permissions = usePermissions()
  const screen = useScreen()

  async function pick(count: number) {
    if (!pickerLacksCamera()) return pickPictures(count)
    const choice = await screen.choose({ labels: ['拍照', '从相册选择'] })
    if (choice === undefined) return []
    return choice === 0 ? takePicture() : pickPictures(count)
  }

  return async (count = 1): Promise<File[]> => {
    if (!(await permissions.forPictures())) return []
    const picked = await pick(count)
    const surplus = picked.length - count
    if (surplus > 0) msg(`最多选择${count}张，其余${surplus}张未上传`)
    return picked.slice(0, count)
  }
}
