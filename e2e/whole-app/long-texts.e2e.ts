import type { Locator } from '@playwright/test'
import { withQuery } from '@/runtime/address'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PACKAGE } from '../../sandbox/seed/packages'
import { TEAM } from '../../sandbox/seed/teams'
import { SETTING } from '../../sandbox/seed/warnings'
import type { Sandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { field } from '../support/fields'
import { enlargeText } from '../support/flaws'
import { expect, test } from '../support/journey'
import { sampleOf } from '../support/samples'
import { compose, paste } from '../support/typing'

const words = (length: number) => '每日两次饭后服用，'.repeat(length).slice(0, length)

/** The fields to test: how a text gets into the field, and what sends it to the server. */
const PLACES = [
  {
    name: 'a chat message that was pasted',
    label: '消息内容',
    limit: 600,
    write: paste,
    open: (app: App, sandbox: Sandbox) => openChat(app, sandbox),
    send: ({ screen }: App) => tap(screen, '发送'),
    path: '/im-message/send',
  },
  {
    name: 'an announcement whose last word is being composed',
    label: '内容',
    limit: 500,
    write: compose,
    open: (app: App) => app.open('/pages/patient/message/components/notice'),
    send: ({ screen }: App) => tap(screen, '发送'),
    then: (app: App) => answer(app, '发送'),
    path: '/notice/send',
  },
  {
    name: 'a reason in a dialog',
    label: '拒绝原因',
    limit: 50,
    write: paste,
    async open(app: App) {
      await app.open(`/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`)
      await tap(app.screen, '拒绝')
      await tap(app.screen, '确认拒绝')
    },
    send: (app: App) => answer(app, '确认拒绝'),
    path: '/trade/action',
  },
] as const

for (const place of PLACES)
  test(`${place.name} is not cut, and goes out once it fits`, async ({ app, page, screen, sandbox }) => {
    const { label, limit, write, path } = place
    await place.open(app, sandbox)
    const box = field(screen, label)
    await box.fill(words(limit - 3))
    await write(page, '不要停药')
    await expect(box).toHaveValue(`${words(limit - 3)}不要停药`)
    await expect(screen.getByText(`${limit + 1}/${limit}`)).toBeVisible()
    await place.send(app)
    await app.expectToast('超出1个字')
    await expect(box).toBeFocused()
    expect(sandbox.received(path)).toEqual([])

    await box.fill(`${words(limit - 4)}不要停药`)
    await place.send(app)
    if ('then' in place) await place.then(app)
    await expect.poll(() => JSON.stringify(sandbox.received(path))).toContain(`${words(limit - 4)}不要停药`)
  })

/** Pages that each save in their own way, with a field and the button that saves. */
const SENDERS = [
  ['pages/patient/remark', '患者备注', '保存'],
  ['pages/patient/manage/tag/updateTag', '搜索或新增标签', '完成'],
  ['pages/user/feedback', '反馈意见', '发送'],
  ['pages/user/onlineReceive', '诊室名称', '保存'],
  ['pages/user/aiChat/index', '研究问题', '发送'],
  ['pages/team/user-list', '团队名称', '保存'],
  ['pages/team/create-team', '团队名称', '下一步', { step: 2 }],
  ['pages/order/diagnosticReport', '现病史', '保存'],
  ['pages/caseFile/index', '讨论目标', '下一步'],
] as const

test('each way to save a page refuses what is too long, and goes to the field', async ({
  app,
  screen,
  sandbox,
}) => {
  for (const [route, label, save, change] of SENDERS) {
    await test.step(route, async () => {
      const { query, storage, handOver, as } = sampleOf(route, sandbox.world)
      await app.open(withQuery(`/${route}`, { ...query, ...change }), {
        as,
        storage: { isRecordComplete: 1, ...storage, ...handOver },
      })
      await field(screen, label).fill(words(10_001))
      await tap(screen, save)
      await app.expectToast(new RegExp(`${label}超出\\d+个字`))
      await expect(field(screen, label)).toBeFocused()
      expect(JSON.stringify(sandbox.calls)).not.toContain(words(100))
    })
  }
})

/** Fields whose content would be wrong if a part of it were cut off. */
const WHOLE = [
  {
    name: 'a bound',
    address: withQuery('/pages/patient/warning/edit', { info: { id: SETTING.platelets, edit: true } }),
    part: (screen: Locator) => screen.getByLabel('自定义范围下限'),
  },
  {
    name: '“无需开处方”',
    address: `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`,
    part: (screen: Locator) => button(screen, '无需开处方，直接结束问诊'),
  },
  {
    name: 'a score of 10',
    address: '/pages/management-plan/scale-detail?id=form-rash',
    part: (screen: Locator) => screen.getByRole('radio', { name: '10', exact: true }),
  },
  {
    name: 'a day of two digits',
    address: '/pages/search/search-date?searchType=date&source=list',
    part: (screen: Locator) => screen.getByRole('button', { name: /-10$/ }).last(),
  },
  {
    name: 'the chosen kind of orders',
    address: '/pages/order/list',
    part: (screen: Locator) => screen.getByRole('tab', { selected: true }).first(),
  },
  {
    name: 'the team that gets a plan',
    address: '/pages/management-plan/share-plan?id=plan-targeted',
    part: (screen: Locator) => screen.getByText('消化道肿瘤管理组'),
  },
  {
    name: 'the end of a chat’s team',
    address: '/pages/message/index',
    part: (screen: Locator) => screen.getByText('程管理组', { exact: true }).first(),
  },
]

for (const { name, address, part } of WHOLE)
  test(`${name} can be read whole in large type on a small phone`, async ({ app, page, screen }) => {
    await page.setViewportSize({ width: 320, height: 568 })
    await app.open(address)
    await expect(part(screen)).toBeVisible()
    await enlargeText(screen, 2)
    await part(screen).scrollIntoViewIfNeeded()
    await expect(part(screen)).toBeInViewport({ ratio: 1 })
    const [beside, below] = await part(screen).evaluate((box) => [
      box.scrollWidth - box.clientWidth,
      box.scrollHeight - box.clientHeight,
    ])
    expect(beside).toBe(0)
    // Letters are a little taller than their line.
    expect(below).toBeLessThan(5)
  })

test('the last action under + can be reached in large type on a small phone', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.setViewportSize({ width: 320, height: 568 })
  await openChat(app, sandbox, { team: TEAM.personal })
  await screen.getByRole('button', { name: '更多功能' }).click()
  await enlargeText(screen, 2)
  const last = screen.getByRole('button', { name: '发问卷' })
  await last.scrollIntoViewIfNeeded()
  await expect(last).toBeInViewport({ ratio: 0.9 })
})
