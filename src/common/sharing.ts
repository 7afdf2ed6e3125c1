import { saveToAlbum } from '@/platform/pictures'
import { NotAvailableError } from '@/platform/providers'
import { share, type ShareContent, type ShareScene } from '@/platform/share'
import { msg, showSuccess } from '@/runtime/toast'

/** What the share panel's WeChat icons share to: a chat or the timeline. */
export const SHARE_SCENES = { wechat: 'WXSceneSession', moment: 'WXSceneTimeline' } as const

/** Shares to WeChat and says so when that fails. True once it is shared. */
export async function shareToWeChat(
  scene: ShareScene,
  content: ShareContent,
  onFailure?: (reason: string) => void,
): Promise<boolean> {
  try {
    await share(scene, content)
    return true
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    onFailure?.(reason)
    msg(`分享失败:${reason}`)
    return false
  }
}

/** Saves a picture to the album and says how that went. */
export const savePicture = (picture: Blob) =>
  saveToAlbum(picture).then(
    (isSaved) => isSaved && showSuccess('保存成功', 1000),
    (error) => msg(error instanceof NotAvailableError ? error.message : '保存失败,请打开相册权限后重试'),
  )
