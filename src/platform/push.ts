import { provider } from './providers'

/** A push message, as the phone's notification shows it. */
export interface PushMessage {
  title?: string
  content?: string
  /** The data for the app, such as the page to open: an object, or its JSON text. */
  payload?: string | object
}

/** The identity of this installation at the push service. */
export interface PushClientInfo {
  channelId?: string
  clientId: string
  appid?: string
  appkey?: string
}

export interface PushProvider {
  clientInfo(): Promise<PushClientInfo>
  /**
   * Listens to push messages. `click`: a notification was tapped, also one that started the app. `receive`: a message
   * came while the app runs.
   */
  on(event: 'click' | 'receive', listener: (message: PushMessage) => void): void
  /** Shows a notification in addition to earlier ones. */
  postLocalNotice(message: PushMessage): void
  clearNotices(): void
  setBadge(count: number): void
}

declare module '@/platform/providers' {
  interface Providers {
    push: PushProvider
  }
}

/** This installation's identity at the push service; undefined on a device without one. */
export const pushClientInfo = async () => provider('push')?.clientInfo()

/** Sets the number on the app's icon, where the icon can carry one. */
export function setBadgeNumber(count: number) {
  const push = provider('push')
  if (push) push.setBadge(count)
  else navigator.setAppBadge?.(count).catch((refusal) => console.info('no icon badge', refusal))
}
