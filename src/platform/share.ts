import { requireProvider } from './providers'

/** A WeChat chat, or WeChat moments. */
export type ShareScene = 'WXSceneSession' | 'WXSceneTimeline'

export type ShareContent =
  | { type: 'picture'; picture: Blob }
  | { type: 'link'; title: string; summary: string; href: string; imageUrl?: string }
  | {
      type: 'miniProgram'
      title: string
      imageUrl?: string
      /** `type` is the build: 0 release, 1 development, 2 trial. */
      miniProgram: { id: string; path: string; webUrl: string; type: 0 | 1 | 2 }
    }

export interface ShareProvider {
  /** Rejects, with a message for the doctor, when nothing was shared. */
  toWeChat(scene: ShareScene, content: ShareContent): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    share: ShareProvider
  }
}

/** Rejects when nothing was shared. Screens use `shareToWeChat` of `common/sharing`, which says so. */
export async function share(scene: ShareScene, content: ShareContent): Promise<void> {
  await requireProvider('share').toWeChat(scene, content)
}
