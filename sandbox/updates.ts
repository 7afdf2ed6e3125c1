import { generateKeyPairSync, sign } from 'node:crypto'
import type { AppVersionInfo } from '@/common/server/update'
import { storeFile } from './engine/files'
import { htmlPage } from './engine/html'
import { control, serve } from './serve'
import { table, type World } from './world'

const NEW_VERSION_CODE = 99_000_000
const REMARK = '1. 患者列表加载更快\n2. 修复了若干已知问题'

/**
 * The keys that sign app updates: a new pair for each sandbox, so that no build trusts a key that is in the repository.
 */
const keysIn = table(() => generateKeyPairSync('ec', { namedCurve: 'P-256' }))
const offerIn = table((): { data?: AppVersionInfo } => ({}))

/**
 * An app update as a file of signature, version code and content, which is the form that `platform/installer.ts`
 * checks.
 */
function resourcePackage(world: World, versionCode: number) {
  const signed = Buffer.concat([Buffer.alloc(4), Buffer.alloc(256 * 1024, 'tavio')])
  signed.writeUInt32BE(versionCode)
  const signature = sign('sha256', signed, { key: keysIn(world).privateKey, dsaEncoding: 'ieee-p1363' })
  return Buffer.concat([signature, signed])
}

const published = (world: World, name: string, bytes: Buffer) =>
  storeFile(world, `updates/${name}`, { type: 'application/octet-stream', bytes })

const installer = (world: World) => published(world, 'tavio.apk', Buffer.alloc(256 * 1024, 'tavio'))

const OFFERS: Record<string, (world: World) => AppVersionInfo | undefined> = {
  good: (world) => ({
    wgtUrl: published(world, 'good.wgt', resourcePackage(world, NEW_VERSION_CODE)),
    pkgUrl: installer(world),
  }),
  tampered(world) {
    const bytes = resourcePackage(world, NEW_VERSION_CODE)
    bytes.write('tampered', 1000)
    return { wgtUrl: published(world, 'tampered.wgt', bytes) }
  },
  outdated: (world) => ({ wgtUrl: published(world, 'outdated.wgt', resourcePackage(world, 0)) }),
  missing: (world) => ({ wgtUrl: `${world.origin}/oss/updates/missing.wgt` }),
  installer: (world) => ({ pkgUrl: installer(world) }),
  store: (world) => ({ appStore: `${world.origin}/sandbox/store` }),
  dataOnly: () => ({}),
  none: () => undefined,
}

export const updates = serve(
  { '/actions/app-version/get': (_, { world }) => offerIn(world) },
  {
    title: '版本更新',
    open: ['/actions/app-version/get'],
    pages: {
      '/sandbox/store': () => htmlPage('应用商店', '<h1>应用商店</h1><p>Tavio 的下载页面（沙箱）</p>'),
    },
    controls: {
      offerUpdate: control(
        '发布新版本',
        { kind: 'good', forced: false },
        ({ kind, forced }, world) => {
          const offer = OFFERS[kind]?.(world)
          offerIn(world).data = offer && {
            ...offer,
            versionCode: NEW_VERSION_CODE,
            forceUpdate: forced,
            remark: REMARK,
          }
          return {
            publicKey: keysIn(world).publicKey.export({ type: 'spki', format: 'der' }).toString('base64'),
          }
        },
        { kind: Object.keys(OFFERS) },
      ),
    },
  },
)
