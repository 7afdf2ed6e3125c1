import { systemInfo } from '@/platform/system'
import { showModal } from '@/runtime/dialog'
import { currentPages, topPage } from '@/runtime/navigation'
import type { Call } from './endpoints'
import { getGuid } from './guid'
import { request } from './httpClient'
import { storage } from './storage'

interface SharedObject {
  shareObjectType?: string
  shareObject?: string
}

interface ShareVisit {
  shareKey: string
  visitUrl: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/paas/share/add': Call<
      { model: SharedObject & { shareKey: string; shareUrl: string } },
      { data?: { alreadyPoint?: number } }
    >
    '/paas/share/visit/add': Call<{ model: ShareVisit }, object>
    '/paas/notice/template/app/template_id/get': Call<
      { noticeTemplateTypeList: string[] },
      { data?: string[] }
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The key of the user's own last share. */
    addShareKey: string
    /** The key of the share that brought the user here. */
    shareKey: string
    distinctId: string
  }
}

const topRoute = () => topPage()?.route ?? 'pages/home'

/** Records that the user shared the top page, and tells of the points earned. */
export async function addShare({ shareObjectType, shareObject }: SharedObject = { shareObject: '' }) {
  const shareKey = getGuid()
  storage.set('addShareKey', shareKey)
  const reply = await request('/paas/share/add', {
    model: { shareKey, shareUrl: topRoute(), shareObjectType: shareObjectType || 'Other', shareObject },
  })
  const points = reply.success && reply.data?.alreadyPoint
  if (points) await showModal({ title: '提示', content: `您已获得${points}积分`, showCancel: false })
}

export const addShareVisit = (model: ShareVisit) => request('/paas/share/visit/add', { model })

/** The WeChat template ids for those kinds of notice; undefined after a failed reply. */
export async function wxMessageTemplateId(noticeTemplateTypeList: string[]) {
  const reply = await request('/paas/notice/template/app/template_id/get', { noticeTemplateTypeList })
  return reply.success ? reply.data : undefined
}

/** Completes a user event in place with who, where and when. It sends nothing. */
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
    url: topRoute() + (event.urlQuery ?? ''),
  })
}
