import { withQuery } from '@/runtime/address'
import { pageTable } from '@/urls/pageTable'
import type { App } from '../support/app'
import { barriersOn, enlargeText, flawsOf, sidewaysOn, tinyTextOn } from '../support/flaws'
import { expect, test } from '../support/journey'
import { namesInBar, watchOwner } from '../support/owner'
import { PHONE } from '../support/phone'
import { routesWithPage, sampleOf } from '../support/samples'

const NARROW = { width: 320, height: 568 }

const picture = async ({ page }: App, name: string) =>
  process.env.SHOTS && page.screenshot({ path: `screenshots/${name.replaceAll('/', '_')}.png` })

async function inspect(app: App, name: string) {
  const { page, screen } = app
  await page.waitForLoadState('networkidle')
  try {
    await expect.poll(() => flawsOf(screen), name).toEqual([])
  } finally {
    await picture(app, name)
  }
}

test('every route has a page @main-road', () => {
  expect(routesWithPage.toSorted()).toEqual(Object.keys(pageTable).sort())
})

test('the checker sees pale text @main-road', async ({ app, page, screen }) => {
  await app.open('/pages/user/setting/index')
  await screen.getByText('退出登录').evaluate((text) => (text.style.color = '#bbb'))
  expect(await barriersOn(page)).toEqual([expect.stringContaining('color-contrast')])
})

test('in type of twice the size, a tile shows all its words and no mark touches a name @main-road', async ({
  app,
  screen,
}) => {
  await app.open('/pages/user/feedback')
  const tile = screen.getByRole('button', { name: '上传图片' })
  await expect(tile).toBeVisible()
  await enlargeText(screen, 2)
  expect(await tile.evaluate((box) => box.scrollHeight - box.clientHeight)).toBe(0)

  await app.open('/pages/message/index', { storage: { 'search_list_step1-guide': 'true' } })
  const [mark, name] = [screen.getByText('剩5天').first(), screen.getByText('白玉竹').first()]
  await expect(mark).toBeVisible()
  await enlargeText(screen, 2)
  const end = await mark.evaluate((box) => box.getBoundingClientRect().right)
  expect(end).toBeLessThan(await name.evaluate((box) => box.getBoundingClientRect().left))
})

for (const route of routesWithPage) {
  test(`${route} draws @main-road`, async ({ app, sandbox }) => {
    const { query, leadsTo = route, as, storage, handOver, ofNobody } = sampleOf(route, sandbox.world)

    // Opens the page without query and handed-over data first, while the phone has stored nothing of the sample.
    if (query || handOver) {
      await app.open(`/${route}`, { as, storage })
      await inspect(app, `bare/${route}`)
    }

    const ownerOf = watchOwner(app.page, sandbox.world)
    await app.open(withQuery(`/${route}`, query ?? {}), { as, storage: { ...storage, ...handOver } })
    await app.expectRoute(leadsTo)
    await inspect(app, route)
    expect.soft(await barriersOn(app.page)).toEqual([])
    const owner = ofNobody ? undefined : await ownerOf(query)
    const expectName = async (size: string) =>
      owner &&
      expect.soft(await namesInBar(app.screen, owner), `${owner} stands in the bar ${size}`).toBe(true)
    await expectName('')

    await app.page.setViewportSize(NARROW)
    await expect.poll(() => sidewaysOn(app.screen), 'on a narrow phone').toEqual([])
    expect(await tinyTextOn(app.screen)).toEqual([])
    await expectName('on a narrow phone')
    await picture(app, `narrow/${route}`)

    await app.page.setViewportSize(PHONE.viewport)
    await enlargeText(app.screen, 1.35)
    await expect.poll(() => sidewaysOn(app.screen), 'in large type').toEqual([])
    await expectName('in large type')
    await picture(app, `large/${route}`)
  })
}
