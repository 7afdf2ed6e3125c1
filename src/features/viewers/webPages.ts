import { isOwnPage, isYearEndReport, withFragment } from '@/common/webAddress'
import type { ShareContent, ShareScene } from '@/platform/share'
import { withQuery } from '@/runtime/address'
import logo from '@/static/logo.svg'

/**
 * Puts the server in use in the place of "{api}" in a web address. The server's own pages hold the agreements and
 * notices.
 */
export const fillHost = (src: string, host: string) => src.replace('{api}', () => host)

/**
 * The address with which the app opens a web page that draws its own header: one that asks for it, or the year-end
 * report. Undefined for all others, and for pages that are not our own.
 */
export function customAddress(address: string, asked: boolean, doctorName = ''): string | undefined {
  if (!(asked || isYearEndReport(address) || address.includes('iscustom=1')) || !isOwnPage(address))
    return undefined
  // The app's own pages carry their query inside the fragment; on any other it comes before it.
  const [page = '', anchor = ''] = withFragment(address).split(/(?=#(?!\/))/)
  return withQuery(page, { showHeader: 1, name: doctorName }) + anchor
}

const REPORT_TEXTS = {
  WXSceneSession: { title: 'Tavio | 2023年终报告来啦~', summary: '点击开启属于我们的记忆' },
  WXSceneTimeline: { title: 'Tavio | 2023 年终报告来啦~', summary: '' },
} satisfies Record<ShareScene, object>

/** The WeChat card that shares the user's year-end report with others. */
export function reportCard(scene: ShareScene, url: string, userId = ''): ShareContent {
  return {
    type: 'link',
    ...REPORT_TEXTS[scene],
    href: withQuery(url, { isMySelf: false, userId }),
    imageUrl: new URL(logo, location.href).href,
  }
}
