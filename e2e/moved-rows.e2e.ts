// The world goes on while a finger is on its way: it must not act on whoever has come to stand under it.
import type { Locator, Page } from '@playwright/test'
import { PATIENT } from '../sandbox/seed/patients'
import { TEAM } from '../sandbox/seed/teams'
import { connectionsIn } from '../sandbox/socket'
import { setHidden } from './support/app'
import { button } from './support/buttons'
import { expect, test } from './support/journey'

const storage = { teamId: TEAM.main, isRecordComplete: 1, 'search_list_step1-guide': 'true' } as const

async function tapAtOnce(page: Page, target: Locator) {
  const { x = 0, y = 0 } = (await target.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 10, y + 10)
}

/** A colleague has seen to whoever stands first. */
const loseFirstRow = (page: Page, path: string) =>
  page.route(`**${path}`, async (route) => {
    const response = await route.fetch()
    const reply = (await response.json()) as { list: unknown[] }
    await route.fulfill({ response, json: { ...reply, list: reply.list.slice(1) } })
  })

const LISTS = [
  ['/pages/home/research?current=1', '/vevaru/projectCase/app/home/caseList', '维持入组'],
  ['/pages/home/daily', '/bi/patientEvaluation/evaluationMissing', '不处理'],
  ['/pages/order/list?current2=2', '/trade/unify-list', '确认订单'],
] as const

for (const [address, path, action] of LISTS)
  test(`a tap does nothing to a row that has just moved there: ${action}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const rows = screen.getByRole('article')
    const next = button(rows.first(), action)
    await page.clock.install()
    await app.open(address, { storage })
    await expect(next).toBeVisible()
    const count = await rows.count()
    await loseFirstRow(page, path)
    await page.clock.pauseAt(Date.now() + 60_000)
    await setHidden(page, true)
    await setHidden(page, false)
    await expect(rows).toHaveCount(count - 1)

    // What a tap sends or asks would stand in the way of the next one.
    sandbox.control('holdNext', { path: '/vevaru/projectCase/updateGroupStatus' })
    await tapAtOnce(page, next)
    await page.clock.resume()
    await next.click()
  })

test('a tap opens no chat that has just moved there', async ({ app, page, screen, sandbox }) => {
  const room = screen.getByRole('listitem').first()
  await page.clock.install()
  await app.open('/pages/message/index', { storage })
  await expect(room).toBeVisible()
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)
  await page.clock.pauseAt(Date.now() + 60_000)
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
  await expect(async () => {
    await page.clock.runFor(3000)
    await expect(room).toContainText('彩超做好了', { timeout: 3000 })
  }).toPass()

  await tapAtOnce(page, room)
  await page.clock.resume()
  await room.click()
  await app.expectRoute('pages/inquiry/index')
  expect(await app.routes()).toEqual(['pages/message/index', 'pages/inquiry/index'])
})
