import type { PushMessage } from '@/platform/push'
import type { App } from './app'

/** Gives the phone a push service, for notices such as a new message; call it before `open`. */
export const providePush = (app: App) =>
  app.provide('push', () => ({
    clientInfo: async () => ({ clientId: 'client-1' }),
    on: (event, listener) =>
      addEventListener(`push-${event}`, (tap) => listener((tap as CustomEvent).detail)),
    postLocalNotice() {},
    clearNotices() {},
    setBadge() {},
  }))

/** Taps a push notice of the phone. */
export const tapNotice = ({ page }: App, message: PushMessage) =>
  page.evaluate((detail) => dispatchEvent(new CustomEvent('push-click', { detail })), message)
