import { isOwnPage, isYearEndReport, withFragment } from '@/common/webAddress'
import type { ShareContent, ShareScene } from '@/platform/share'
import { withQuery } from '@/runtime/address'
import logo from '@/static/logo.svg'

/** "{api}" stands for the server in use, whose own pages hold the agreements and notices. */
export const fillHost = (src: string, host: string) => src.replace('{api}', () => host)

/** The address for a page that draws its own header: one that asks to, or the report. A stranger's page gets none. */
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

/** The year-end report as a WeChat card that shows others this user's year. */
export function reportCard(scene: ShareScene, url: string, userId = ''): ShareContent {
  return {
    type: 'link',
    ...REPORT_TEXTS[scene],
    href: withQuery(url, { isMySelf: false, userId }),
    imageUrl: new URL(logo, location.href).href,
  }
}
