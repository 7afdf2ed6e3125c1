import { showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'
import { getGuid } from './guid'
import type { MinorWrite } from './server/endpoints'
import { request } from './server/httpClient'
import { storage } from './storage'

interface SharedObject {
  shareObjectType?: string
  shareObject?: string
}

interface ShareVisit {
  shareKey: string
  visitUrl: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/paas/share/add': MinorWrite<
      { model: SharedObject & { shareKey: string; shareUrl: string } },
      { data?: { alreadyPoint?: number } }
    >
    '/paas/share/visit/add': MinorWrite<{ model: ShareVisit }, object>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The key of the user's own last share. */
    addShareKey: string
    /** The key of the share that brought the user here. */
    shareKey: string
  }
}

/** @public Records that the user shared the top page, and tells of the points earned. */
export async function addShare({ shareObjectType, shareObject }: SharedObject = { shareObject: '' }) {
  const shareKey = getGuid()
  const shareUrl = topPage()?.route ?? 'pages/home'
  storage.set('addShareKey', shareKey)
  const reply = await request('/paas/share/add', {
    model: { shareKey, shareUrl, shareObjectType: shareObjectType || 'Other', shareObject },
  })
  const points = reply.success && reply.data?.alreadyPoint
  if (points) await showModal({ title: '提示', content: `您已获得${points}积分`, showCancel: false })
}

export const addShareVisit = (model: ShareVisit) => request('/paas/share/visit/add', { model })
