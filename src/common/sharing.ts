import { share, type ShareContent, type ShareScene } from '@/platform/share'
import { msg } from '@/runtime/toast'

/** The scene behind each WeChat icon of the share panel. */
export const SHARE_SCENES = { wechat: 'WXSceneSession', moment: 'WXSceneTimeline' } as const

/** Shares into WeChat and says so when that fails. True once it is shared. */
export async function shareToWeChat(scene: ShareScene, content: ShareContent): Promise<boolean> {
  try {
    await share(scene, content)
    return true
  } catch (error) {
    msg(`分享失败:${error instanceof Error ? error.message : String(error)}`)
    return false
  }
}
