import { uploadImages, type UploadAuth, type UploadSource } from '@/common/upload'
import { msg } from '@/runtime/toast'
import { usePermissions } from '../permission/usePermissions'

interface PictureUpload {
  /** How many may be picked; 1 by default. */
  count?: number
  /** Called for each picture as soon as it has arrived. */
  onEach?: (picture: UploadAuth) => void
}

/**
 * Permissions, picker and upload in one call: `const addPictures = usePictureUpload('DiseaseRecord')`, then
 * `const [url] = await addPictures()`. It gives the addresses that arrived, and says which did not.
 * The loading layer covers the page until the last has ended, so nothing is saved half uploaded.
 */
export function usePictureUpload(uploadSource: UploadSource = 'Communication', failText = '上传图片失败') {
  const permissions = usePermissions()

  return async ({ count, onEach }: PictureUpload = {}): Promise<string[]> => {
    if (!(await permissions.forPictures())) return []
    const notes = new Set<string>()
    const arrived = await uploadImages({
      count,
      uploadSource,
      success: ([picture]) => onEach?.(picture),
      fail: () => notes.add(failText),
      leftOut: (surplus) => notes.add(`最多选择${count}张，其余${surplus}张未上传`),
    })
    msg([...notes].join('\n'))
    return arrived.map(({ url }) => url)
  }
}
