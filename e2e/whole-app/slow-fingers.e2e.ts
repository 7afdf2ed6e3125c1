// Doctors tap twice if nothing seems to happen. The second tap must not hit what has only just appeared there.
import type { Locator } from '@playwright/test'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { button, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { enlargeText } from '../support/flaws'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { openTab, patientPage } from '../support/patientPage'
import { drag } from '../support/swipe'

test.use({ viewport: { width: 360, height: 740 } })

const storage = { teamId: TEAM.main, 'search_list_step1-guide': 'true', isShowTip: 'true' } as const
const PRESCRIPTION = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&prescriptionId=prescription-refused`
const EVENT = `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`

interface Case {
  address: string
  /** Opens what is to be tapped. */
  first?: (app: App) => Promise<unknown>
  tapped: (screen: Locator) => Locator
  /** Waits for the effect of the first tap. */
  done: (screen: Locator) => Promise<unknown>
}

const sheet = (screen: Locator) => screen.getByRole('dialog')
const isOpen = (screen: Locator) => expect(sheet(screen).last()).toBeVisible()
const isClosed = (screen: Locator) => expect(sheet(screen)).toHaveCount(0)

const CASES: Record<string, Case> = {
  'a drug is looked for': {
    address: PRESCRIPTION,
    tapped: (screen) => button(screen, '添加药品'),
    done: (screen) => expect(screen.getByRole('searchbox')).toBeVisible(),
  },
  'a frequency is asked for': {
    address: PRESCRIPTION,
    tapped: (screen) => screen.getByRole('button', { name: '用药频率' }).first(),
    done: isOpen,
  },
  'a frequency is chosen': {
    address: PRESCRIPTION,
    first: ({ screen }) => screen.getByRole('button', { name: '用药频率' }).first().click(),
    tapped: (screen) => screen.getByRole('option', { name: '每日三次' }),
    done: isClosed,
  },
  'an outcome is asked for': {
    address: EVENT,
    tapped: (screen) => screen.getByRole('button', { name: '不良事件转归' }),
    done: isOpen,
  },
  'a baseline is asked for': {
    address: patientPage(PATIENT.lung, { current: '0' }),
    tapped: (screen) => button(screen, /^基线时间/),
    done: isOpen,
  },
  'a day is chosen': {
    address: patientPage(PATIENT.stomach),
    async first({ screen }) {
      await openTab(screen, '生存状态')
      await tap(screen, '添加生存状态记录')
      await screen.getByRole('radio', { name: '已死亡' }).click()
      await screen.getByRole('button', { name: '随访日期' }).click()
    },
    tapped: (screen) => button(sheet(screen).last(), '完成'),
    done: (screen) => expect(screen.locator('.van-picker')).toHaveCount(0),
  },
  'a transfer is passed': {
    address: '/pages/team/transfer/transfer-request',
    first: ({ screen }) => tap(screen.getByRole('listitem').first(), '患者详情'),
    tapped: (screen) => button(screen, '通过审核'),
    done: isOpen,
  },
  'more filters are asked for': {
    address: '/pages/patient/list',
    tapped: (screen) => button(screen, /更多筛选/),
    done: isOpen,
  },
  'a warning is known': {
    address: '/pages/patient/warning-record?allTeam=true',
    tapped: (screen) => button(screen.getByRole('article').first(), '知道了'),
    done: (screen) => expect(screen).toContainText('共3个患者'),
  },
}

/** Stops the app's clock, so that the time between two taps is exact. */
async function stopClock({ page }: App, target: Locator) {
  await expect(target).toBeVisible()
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 5000)
}

/** Returns a function that taps this spot, whatever is there by then. */
async function fingerOn(target: Locator) {
  await target.scrollIntoViewIfNeeded()
  const { x = 0, y = 0, width = 0, height = 0 } = (await target.boundingBox()) ?? {}
  return () => target.page().touchscreen.tap(x + width / 2, y + height / 2)
}

test.beforeEach(({ page }) => page.clock.install())

for (const [name, { address, first, tapped, done }] of Object.entries(CASES))
  test(`a second tap does nothing else: ${name}`, async ({ app, page, screen }) => {
    await app.open(address, { storage })
    await first?.(app)
    await expect(tapped(screen)).toBeVisible()
    await enlargeText(screen, 1.3)
    await stopClock(app, tapped(screen))

    const touch = await fingerOn(tapped(screen))
    await touch()
    await page.clock.runFor(250)
    await done(screen)
    await page.clock.runFor(250)
    const shown = await page.locator('body').ariaSnapshot()
    for (const at of [500, 900]) {
      await touch()
      await page.clock.runFor(400)
      expect(await page.locator('body').ariaSnapshot(), `after ${at} ms`).toBe(shown)
    }
  })

test('a button that a slow reply has just drawn ignores a tap for a moment', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await interrupt(sandbox, '/drug/list', () => app.open(PRESCRIPTION, { storage }))
  const list = sheet(screen)
  const shown = () => list.ariaSnapshot()
  await stopClock(app, button(screen, '添加药品'))
  const touch = await fingerOn(button(screen, '添加药品'))
  await touch()
  await page.clock.runFor(2000)
  await expect(list.getByRole('searchbox')).toBeVisible()
  await expect(list.getByRole('button', { name: /^添加/ })).toHaveCount(0)

  const replied = page.waitForResponse('**/drug/list')
  sandbox.control('release')
  await (await replied).finished()
  await page.clock.runFor(100)
  await expect(list.getByRole('button', { name: /^添加/ }).first()).toBeVisible()
  const before = await shown()
  await touch()
  await page.clock.runFor(600)
  expect(await shown()).toBe(before)
  await touch()
  await expect.poll(shown).not.toBe(before)
})

test('back closes a page with each tap, and only one with a double tap', async ({ app, page, screen }) => {
  const routes = ['pages/contact', 'pages/user/feedback', 'pages/setting/message', 'pages/team/list'] as const
  await app.open(`/${routes[0]}`)
  for (const route of [...routes.slice(1), 'pages/article/teaching-list'] as const) {
    await app.visit(`/${route}`)
    await app.expectRoute(route)
  }
  // While the page is being fetched, another bar with 返回 stands in its place.
  await stopClock(app, button(screen, '添加患教'))
  const touch = await fingerOn(button(screen, '返回'))
  await touch()
  await page.clock.runFor(200)
  await touch()
  for (const route of routes.toReversed()) {
    await page.clock.runFor(700)
    await app.expectRoute(route)
    await touch()
  }
})

test('messages go out as quickly as they are typed, and a card once for a double tap', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const texts = ['好', '收到', '明天来']
  await openChat(app, sandbox)
  const send = button(screen, '发送')
  await screen.getByRole('textbox').fill('在')
  await stopClock(app, send)
  const touch = await fingerOn(send)
  for (const text of texts) {
    await screen.getByRole('textbox').fill(text)
    // The button ignores clicks in the moment in which it is drawn.
    await page.clock.runFor(100)
    await touch()
    await page.clock.runFor(800)
  }
  const sent = () => sandbox.received('/im-message/send').map(({ content }) => content)
  await expect.poll(sent).toEqual(texts)
  await page.clock.resume()

  await tap(screen, '更多功能')
  await stopClock(app, button(screen, '图片'))
  const finger = await fingerOn(button(screen, '回院复查'))
  for (let count = 0; count < 2; count++) {
    await finger()
    await page.clock.runFor(500)
  }
  await expect.poll(sent).toEqual([...texts, expect.stringContaining('回院')])
})

test('a wizard goes on with a tap every second, and each tap on a "+" counts', async ({
  app,
  page,
  screen,
}) => {
  await app.open(`/pages/team/create-team?teamId=${TEAM.main}`)
  await stopClock(app, button(screen, '下一步'))
  let touch = await fingerOn(button(screen, '下一步'))
  for (const step of ['团队管理', '成员设置', undefined]) {
    await touch()
    await page.clock.runFor(100)
    if (step) await expect(screen.locator('[aria-current=step]')).toContainText(step)
    await page.clock.runFor(900)
  }
  await page.clock.resume()
  await app.expectRoute('pages/team/create-team-success')

  await app.open(PRESCRIPTION)
  const more = button(screen, '增加开药量')
  await stopClock(app, more)
  touch = await fingerOn(more)
  for (let count = 0; count < 5; count++) {
    await touch()
    await page.clock.runFor(300)
  }
  await expect(screen.getByLabel('开药量', { exact: true })).toHaveValue('8')
})

test('a date wheel turns as soon as it is there', async ({ app, page, screen }) => {
  await app.open(patientPage(PATIENT.lung, { current: '0' }), { storage })
  const opener = button(screen, /^基线时间/)
  await stopClock(app, opener)
  const { x = 0, y = 0 } = (await opener.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 60, y + 10)
  await page.clock.runFor(100)
  const chosen = sheet(screen).locator('.van-picker-column__item--selected')
  await expect(chosen.first()).toBeVisible()
  // The sheet slides in by this clock, however late its script was loaded.
  await page.clock.runFor(100)
  const before = await chosen.allTextContents()
  // The finger rests before it leaves, so that the wheel does not roll on.
  await drag(page, { x: x + 60, y: y + 10 }, 100, () => page.clock.runFor(500))
  await page.clock.runFor(1000)
  await expect(chosen).toHaveText([`${parseInt(before[0] ?? '') - 2}年`, ...before.slice(1)])
})
