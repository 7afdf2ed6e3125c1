import { systemInfo } from '@/platform/system'
import { currentPages, topPage } from '@/runtime/navigation'
import { storage } from '../storage'

declare module '@/common/storage' {
  interface StorageKeys {
    distinctId: string
  }
}

/** Adds to an analytics event who caused it, where and when. It sends nothing. */
export function sendUserEvent<Event extends { eventParam?: object; urlQuery?: string }>(event: Event) {
  const referer = currentPages().at(-2)?.route
  return Object.assign(event, referer && { referer }, {
    userId: storage.get('user')?.id ?? '',
    title: '汇映通',
    shareKey: storage.get('shareKey') ?? '',
    distinctId: storage.get('distinctId') ?? '',
    time: Math.round(Date.now() / 1000),
    userAgent: JSON.stringify(systemInfo()),
    deviceInfo: systemInfo(),
    eventParam: event.eventParam ?? {},
    url: (topPage()?.route ?? 'pages/home') + (event.urlQuery ?? ''),
  })
}
