import { requireProvider } from './providers'

/** Where in WeChat something is shared: in a chat, or in moments. */
export type ShareScene = 'WXSceneSession' | 'WXSceneTimeline'

export type ShareContent =
  | { type: 'picture'; picture: Blob }
  | { type: 'link'; title: string; summary: string; href: string; imageUrl?: string }
  | {
      type: 'miniProgram'
      title: string
      imageUrl?: string
      /** The mini-program that the shared card opens. `type` is its build: 0 release, 1 development, 2 trial. */
      miniProgram: { id: string; path: string; webUrl: string; type: 0 | 1 | 2 }
    }

export interface ShareProvider {
  /** Shares something in WeChat. Rejects, with a message for the doctor, when nothing was shared. */
  toWeChat(scene: ShareScene, content: ShareContent): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    share: ShareProvider
  }
}

/**
 * Shares something in WeChat. Rejects when nothing was shared. Screens use `shareToWeChat` of `common/sharing`, which
 * says so.
 */
export async function share(scene: ShareScene, content: ShareContent): Promise<void> {
  await requireProvider('share').toWeChat(scene, content)
}
