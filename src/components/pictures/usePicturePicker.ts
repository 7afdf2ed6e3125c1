import { limitConcurrency } from '@/common/pictures/concurrency'
import { useScreen } from '@/composables/useScreen'
import { pickerLacksCamera, pickPictures, takePicture } from '@/platform/pictures'
import { isReadablePicture } from '@/platform/readablePicture'
import { hideLoading, msg, showLoading } from '@/runtime/toast'
import { usePermissions } from '../permission/usePermissions'

// Tests only a few pictures at a time: a phone has not enough memory to read all pages of a record at once.
const testInTurn = limitConcurrency(4)
/** After how long the loading layer says that photos are being read. One photo takes no time, but dozens do. */
const SLOW_MS = 300

/**
 * Lets the doctor choose pictures: asks for the permissions, opens the picker and keeps to the limit. Gives the files
 * in the order of choice.
 */
export function usePicturePicker() {
  const permissions = usePermissions()
  const screen = useScreen()

  async function pick(count: number) {
    if (!pickerLacksCamera()) return pickPictures(count)
    const choice = await screen.choose({ labels: ['拍照', '从相册选择'] })
    if (choice === undefined) return []
    return choice === 0 ? takePicture() : pickPictures(count)
  }

  /**
   * Gives the chosen files that can be read. A dialog names the unreadable ones, since a missing page is easily
   * overlooked.
   */
  async function readable(files: File[]) {
    const whenSlow = setTimeout(showLoading, SLOW_MS, '正在读取照片')
    const tests = await Promise.all(files.map((file) => testInTurn(() => isReadablePicture(file))))
    clearTimeout(whenSlow)
    hideLoading()
    const unreadable = files.flatMap(({ name }, index) => (tests[index] ? [] : `第${index + 1}张（${name}）`))
    if (unreadable.length) {
      const content = `${unreadable.join('、')}无法读取，未上传，请重新选择`
      void screen.ask({ content, showCancel: false })
    }
    return files.filter((_, index) => tests[index])
  }

  return async (count = 1): Promise<File[]> => {
    if (!(await permissions.forPictures())) return []
    const picked = await pick(count)
    const surplus = picked.length - count
    if (surplus > 0) msg(`最多选择${count}张，其余${surplus}张未上传`)
    return readable(picked.slice(0, count))
  }
}
