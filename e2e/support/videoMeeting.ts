import type { Locator, Page } from '@playwright/test'
import { MEETING } from '../../sandbox/seed/meetings'
import { driveApp, setHidden, type App, type Start } from './app'
import { test as journey, expect } from './journey'
import { openOnTop } from './openOnTop'
import { PHONE } from './phone'

declare global {
  var seen: { tracks: MediaStreamTrack[]; connections: RTCPeerConnection[]; players: HTMLAudioElement[] }
}

/** Records every captured track, connection and player of a video meeting. Runs in the browser. */
function watchMedia() {
  globalThis.seen = { tracks: [], connections: [], players: [] }
  const capture = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices)
  if (!capture) return
  navigator.mediaDevices.getUserMedia = async (constraints) => {
    const stream = await capture(constraints)
    seen.tracks.push(...stream.getTracks())
    return stream
  }
  const noting = <Made extends object, Kind extends new () => Made>(kind: Kind, list: Made[]) =>
    new Proxy(kind, {
      construct: (target, args) => list[list.push(Reflect.construct(target, args)) - 1] as Made,
    })
  globalThis.RTCPeerConnection = noting(RTCPeerConnection, seen.connections)
  globalThis.Audio = noting(Audio, seen.players)
}

/** Opens a video meeting, as the button "加入会议" does. */
export const enter = (page: Page, id: string) =>
  openOnTop(page, 'pages/medical/meeting', `/pages/medical/meeting?id=${id}`)

/** Opens a video meeting on one phone, and gives what a test needs to use its screen. */
export async function openRoom(app: App, as: Start['as'] = 'doctor', id: string = MEETING.running) {
  const { page, screen } = app
  const button = (name: string) => screen.getByRole('button', { name, exact: true })
  await page.addInitScript(watchMedia)
  await app.open('/pages/contact', { as })
  await enter(page, id)

  return {
    ...app,
    button,
    main: screen.getByRole('region', { name: '主画面' }),
    tile: (name: string) => screen.getByRole('group', { name: '成员画面' }).getByRole('button', { name }),

    /** Taps a switch in the meeting's footer, again if the tap lock ignores the first tap. */
    flip: (name: string, then: string) =>
      expect(async () => {
        if (!(await button(then).isVisible())) await button(name).click({ timeout: 2000 })
        await expect(button(then)).toBeVisible({ timeout: 2000 })
      }).toPass(),

    async leave(choice: '离开会议' | '结束会议') {
      for (const name of ['离开', choice, '确定']) await button(name).click()
    },

    setHidden: (hidden: boolean) => setHidden(page, hidden),

    /** The meeting's tracks, connections and players in use, and how many tracks were ever captured. */
    media: () =>
      page.evaluate(() => ({
        captured: seen.tracks.length,
        live: seen.tracks.flatMap((track) => (track.readyState === 'live' ? track.kind : [])).sort(),
        connections: seen.connections.filter((line) => line.signalingState !== 'closed').length,
        playing: seen.players.filter((player) => player.srcObject && !player.paused).length,
      })),
  }
}

export type Room = Awaited<ReturnType<typeof openRoom>>

/** The current frame of the video in `place`: its width, its top left pixel, and the sum of all pixels. */
export const frameIn = (place: Locator) =>
  place.locator('video').evaluate((video: HTMLVideoElement) => {
    const pen = new OffscreenCanvas(64, 48).getContext('2d') as OffscreenCanvasRenderingContext2D
    pen.drawImage(video, 0, 0, 64, 48)
    const { data } = pen.getImageData(0, 0, 64, 48)
    return { width: video.videoWidth, corner: [...data.slice(0, 3)], sum: data.reduce((a, b) => a + b, 0) }
  })

export async function expectMovingVideo(place: Locator) {
  const frames = new Set<number>()
  const count = async () => frames.add((await frameIn(place)).sum).size
  await expect.poll(count, { intervals: [200], timeout: 20_000 }).toBeGreaterThan(3)
}

export const test = journey.extend<{ anotherPhone: (userAgent?: string) => Promise<App> }>({
  anotherPhone: async ({ browser, sandbox }, use) => {
    const phones: App[] = []
    await use(async (userAgent = PHONE.userAgent) => {
      const context = await browser.newContext({ ...PHONE, userAgent, permissions: ['camera', 'microphone'] })
      const phone = await driveApp(await context.newPage(), sandbox)
      phones.push(phone)
      return phone
    })
    for (const { page, uncaught } of phones) {
      await page.context().close()
      expect.soft(uncaught, 'uncaught errors').toEqual([])
    }
  },
})
