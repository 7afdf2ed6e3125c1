import { handleSubstring } from '@/common/fileNames'

/** A file name shortened in the middle to a width in rpx. */
export const fitFileName = (name: string | undefined, width: number) =>
  handleSubstring(name ?? '', (document.body.clientWidth * width) / 750)
