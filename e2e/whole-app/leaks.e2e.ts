import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { withQuery } from '@/runtime/address'
import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { button } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { sampleOf } from '../support/samples'

test('the policy stops inline and evaluated script', async ({ app, page }) => {
  await app.open('/pages/login', { as: null })
  await page.evaluate(() => {
    const code = 'document.body.dataset.ran = "yes"'
    document.head.append(Object.assign(document.createElement('script'), { text: code }))
    setTimeout(code)
  })
  await expect.poll(() => app.uncaught.join()).toMatch(/stopped inline[^]*stopped eval/)
  await expect(page.locator('body')).not.toHaveAttribute('data-ran')
  app.uncaught.length = 0
})

test('the built app holds nothing of the sandbox, no secret and no pattern that iOS 15 cannot read', ({
  sandbox,
}) => {
  const folder = process.env.APP_DIR ?? ''
  const forbidden = [
    ...Object.values(ACCOUNTS).flatMap(({ phoneNo, name }) => [phoneNo, name]),
    ...patientsIn(sandbox.world).map(({ name }) => name ?? ''),
    ...['沙箱', '/sandbox/', 'failNext', 'PRIVATE KEY'],
    // Patterns that look behind stop a whole script on iOS before 16.4.
    ...['(?<=', '(?<!'],
  ].filter(Boolean)
  const files = readdirSync(folder, { recursive: true, encoding: 'utf8' })
  expect(files).toContain('index.html')
  expect(files.filter((file) => /\.map$|\.env/.test(file))).toEqual([])

  const found = files
    .filter((file) => /\.(m?js|css|html|json|svg)$/.test(file))
    .flatMap((file) => {
      const text = readFileSync(join(folder, file), 'utf8')
      return forbidden.filter((word) => text.includes(word)).map((word) => `${file}: ${word}`)
    })
  expect(found).toEqual([])
})

/** By the settings, which are open. */
async function signOut({ page, screen, expectRoute }: App) {
  await button(screen, '退出登录').click()
  await button(page.getByRole('dialog'), '确定').click()
  await expectRoute('pages/login')
}

test('after sign-out the phone holds no token and no patient', async ({ app, page, screen, sandbox }) => {
  const everythingStored = () =>
    page.evaluate(async () =>
      JSON.stringify([
        { ...localStorage },
        { ...sessionStorage },
        document.cookie,
        await indexedDB.databases(),
        await caches.keys(),
      ]),
    )
  // The chat's guide would take the focus from the draft.
  await app.open('/pages/patient/list', { storage: { teamId: TEAM.main, 'search_im_step1-guide': 'true' } })
  const secrets = [String(await app.stored('token'))]
  secrets.push(...patientsIn(sandbox.world).flatMap(({ id, name }) => [`"${id}"`, name ?? id]))

  for (const route of ['pages/patient/detail', 'pages/inquiry/index'] as const) {
    await app.visit(withQuery(`/${route}`, sampleOf(route, sandbox.world).query))
    await app.expectRoute(route)
    await expect(screen).toContainText('林半夏')
  }
  await screen.getByRole('textbox').fill('林半夏的草稿')
  await expect(screen.getByRole('textbox')).toHaveValue('林半夏的草稿')
  await app.visit('/pages/user/setting/index')
  await app.expectRoute('pages/user/setting/index')
  await expect.poll(everythingStored).toContain('林半夏')

  await signOut(app)
  const left = await everythingStored()
  expect(secrets.filter((secret) => left.includes(secret))).toEqual([])
  await expect(page.locator('body')).not.toContainText('林半夏')
})

test("the browser's history names no patient's file, and leads back to it only until the sign-out", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const shown = screen.getByRole('img', { name: '电子处方' })
  const message = messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung)).find(
    ({ msgType }) => msgType === 'PrescriptionAdd',
  )
  await openChat(app, sandbox, { lastId: message?.id })
  await button(screen.locator(`[id="toBottom${message?.id}"]`), '查看详情').click()
  await expect(shown).toBeVisible()
  await expect(page).toHaveURL(/picView\?title=[^&]*$/)
  await page.reload()
  await expect(shown).toBeVisible()
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await page.evaluate(() => history.forward())
  await expect(shown).toBeVisible()

  const entries = await page.evaluate(() => history.length)
  await page.goto('about:blank')
  await page.goto(sandbox.url)
  await app.visit('/pages/user/setting/index')
  await signOut(app)
  await page.evaluate((count) => history.go(count - history.length), entries)
  await expect(page).toHaveURL(/picView|login/)
  await app.expectRoute('pages/login')
})
