import { reactive, ref } from 'vue'
import { storeFile } from '@/common/upload'
import { msg } from '@/runtime/toast'

const MAX_VIDEOS = 5
const TICKET = {
  rawName: 'abc.mp4',
  fileType: 'Video',
  uploadSource: 'Communication',
  compressed: false,
} as const

/** The videos of an article. They upload while the doctor goes on writing. */
export function useVideoUploads() {
  const addresses = ref<string[]>([])
  /** The percent sent of each upload under way. */
  const progress = reactive(new Map<File, number>())
  const running = new Set<Promise<boolean>>()

  async function upload(file: File) {
    progress.set(file, 0)
    const ticket = await storeFile(file, TICKET, (percent) => progress.set(file, percent))
    progress.delete(file)
    if (ticket) addresses.value.push(ticket.url)
    else msg('上传视频失败')
    return !!ticket
  }

  function add(file: File) {
    if (addresses.value.length + progress.size >= MAX_VIDEOS) return msg('最多上传5个视频')
    const outcome = upload(file).finally(() => running.delete(outcome))
    running.add(outcome)
  }

  /** Waits for the uploads under way; false when one of them failed. */
  const allArrived = async () => (await Promise.all(running)).every(Boolean)

  return reactive({ addresses, progress, add, allArrived })
}
