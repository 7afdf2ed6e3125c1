import type { Ref } from 'vue'
import { storeFile } from '@/common/pictures/upload'
import { msg } from '@/runtime/toast'

export interface Video {
  key: string
  /** The video's address, absent until the video has been uploaded. */
  url?: string
  /** How many percent of the video have been sent. */
  percent: number
}

/** A video that is already uploaded, by its address. */
export const arrivedVideo = (url: string): Video => ({ key: url, url, percent: 100 })

const MAX_VIDEOS = 5
const TICKET = {
  rawName: 'abc.mp4',
  fileType: 'Video',
  uploadSource: 'Communication',
  compressed: false,
} as const

let lastKey = 0

/** Adds videos to an article. They upload while the doctor goes on writing. */
export function useVideoUploads(videos: Ref<Video[]>) {
  const running = new Set<Promise<boolean>>()

  async function upload(file: File) {
    const key = `upload-${++lastKey}`
    const change = (fields: Partial<Video>) =>
      (videos.value = videos.value.map((video) => (video.key === key ? { ...video, ...fields } : video)))
    videos.value = [...videos.value, { key, percent: 0 }]

    const ticket = await storeFile(file, TICKET, { onProgress: (percent) => change({ percent }) })
    if (ticket) change(arrivedVideo(ticket.url))
    else {
      videos.value = videos.value.filter((video) => video.key !== key)
      msg('上传视频失败')
    }
    return !!ticket
  }

  function add(file: File) {
    if (videos.value.length >= MAX_VIDEOS) return msg('最多上传5个视频')
    const outcome = upload(file).finally(() => running.delete(outcome))
    running.add(outcome)
  }

  /** Waits for all running uploads, also for those that start meanwhile. False if one of them failed. */
  async function allArrived() {
    while (running.size) if (!(await Promise.all(running)).every(Boolean)) return false
    return true
  }

  return { add, allArrived }
}
