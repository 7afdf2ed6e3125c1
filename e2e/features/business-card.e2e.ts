import { readFileSync } from 'node:fs'
import type { Page } from '@playwright/test'
import { userOf } from '../../sandbox/seed/users'
import { expect, test } from '../support/journey'

const CARD = '/pages/physician/business-card'

declare global {
  var sharedPicture: Blob
  var drawnTexts: string[]
}

/** The size of a poster and the text of its QR code, read as another phone would. */
async function readPoster(page: Page, bytes: number[]) {
  await page.evaluate(readFileSync('node_modules/qr-scanner/qr-scanner.legacy.min.js', 'utf8'))
  return page.evaluate(async (png) => {
    const picture = await createImageBitmap(new Blob([new Uint8Array(png)]))
    const reader = Reflect.get(window, 'QrScanner') as typeof import('qr-scanner').default
    const { data } = await reader.scanImage(picture, { returnDetailedScanResult: true })
    return { width: picture.width, height: picture.height, code: data }
  }, bytes)
}

function noteDrawnTexts() {
  const canvas = CanvasRenderingContext2D.prototype
  const { fillText } = canvas
  globalThis.drawnTexts = []
  canvas.fillText = function (...args) {
    drawnTexts.push(args[0])
    fillText.apply(this, args)
  }
}

test('a doctor saves the patient poster and shares the peer poster @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.addInitScript(noteDrawnTexts)
  await app.provide('share', () => ({
    async toWeChat(_scene, content) {
      if (content.type === 'picture') globalThis.sharedPicture = content.picture
    },
  }))
  await app.open(CARD, { as: 'member' })
  const { name, inviteCode, invitationCode } = userOf(sandbox.world, 'member').physician ?? {}
  const poster = (code: string) => ({ width: 720, height: 1032, code: expect.stringContaining(code) })

  await screen.getByRole('button', { name: '分享二维码' }).click()
  const download = page.waitForEvent('download')
  await screen.getByRole('button', { name: '保存图片' }).click()
  await app.expectToast('保存成功')
  const saved = readFileSync(await (await download).path())
  const printed = await readPoster(page, [...saved])
  expect(printed).toEqual(poster(`inviteCode=${inviteCode}`))
  expect(await (await page.request.get(printed.code)).text()).toContain(name)

  await screen.getByRole('button', { name: '取消' }).click()
  await screen.getByRole('tab', { name: '邀请同行' }).click()
  await screen.getByRole('button', { name: '分享二维码' }).click()
  await screen.getByRole('button', { name: '朋友圈' }).click()
  await expect.poll(() => app.tracked('doc_share_wechat')).toMatchObject([{ scene: 'WXSceneTimeline' }])
  const shared = await page.evaluate(async () => [...new Uint8Array(await sharedPicture.arrayBuffer())])
  expect(await readPoster(page, shared)).toEqual(poster(`invite/landing?invitationCode=${invitationCode}`))

  expect(await page.evaluate(() => drawnTexts)).toEqual(expect.arrayContaining([name, '邀您加入Tavio，']))
  await expect
    .poll(() => sandbox.received('/data/tracking/addPhysicianPullNewRecord'))
    .toMatchObject([{ sendType: 'Circle', physicianName: name }])
})

test('a card without its code cannot be shared', async ({ app, screen, sandbox }) => {
  sandbox.control('failNext', { path: '/qrCode/generatorActivityQrCode' })
  sandbox.control('switchInvitationActivity', { on: false })
  await app.open(`${CARD}?index=1&showTab=false`)

  await expect(screen.getByText('邀请同行扫码，加入Tavio')).toBeVisible()
  await app.expectToast('服务繁忙')
  await expect(screen.getByRole('button', { name: '分享二维码' })).toBeDisabled()
  await expect(screen.getByRole('tablist')).toBeHidden()
})

test('the mini-program card reports a failed share, and its panel closes by itself', async ({
  app,
  page,
  screen,
}) => {
  await page.clock.install()
  await app.open('/pages/physician/share-info?id=older-nurse')
  await screen.getByRole('button', { name: '分享' }).click()
  await screen.getByRole('button', { name: '微信好友' }).click()
  await app.expectToast('分享失败:')

  await page.clock.runFor(5000)
  await expect(screen.getByRole('button', { name: '微信好友' })).toBeHidden()
})
