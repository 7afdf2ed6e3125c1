import { handleSubstring } from '@/common/fileNames'
import { rpxToPx } from '@/styles/rpx'

/** A file name shortened in the middle to a width in rpx. */
export const fitFileName = (name: string | undefined, width: number) =>
  handleSubstring(name ?? '', rpxToPx(width))
