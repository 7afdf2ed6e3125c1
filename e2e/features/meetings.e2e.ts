import { MEETING, meetingFilesIn, meetingsIn } from '../../sandbox/seed/meetings'
import { answer, button, pickFromMenu } from '../support/buttons'
import { tickDoctor } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { turnToNewYear, turnWheel } from '../support/wheels'

const detail = (id: string, source = '') => `/pages/medical/medical-detail?id=${id}&source=${source}`

test('a meeting is planned, accepted by a colleague, edited and cancelled @main-road', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  test.slow()
  const TOPIC = '肺癌脑转移 <b>讨论</b>'
  const card = screen.getByRole('article', { name: TOPIC })
  await app.open('/pages/medical/index')
  await button(screen, '发起会议').click()
  await expect(screen.getByText('林知远 主任医师（我）')).toBeVisible()
  await screen.getByLabel('会议主题').fill(TOPIC)

  await screen.getByRole('button', { name: '会议日期' }).click()
  await button(screen, '下个月').press('Enter')
  await screen.getByRole('dialog').getByRole('button', { name: '15' }).click()

  await button(screen, '添加参会人').click()
  await tickDoctor(screen, '林知远')
  await app.expectToast('发起人不可被添加为参会人')
  await tickDoctor(screen, '苏婉清')
  await button(screen, '添加').click()

  await screen.getByRole('button', { name: '设置提醒' }).click()
  await button(screen, '添加提醒').click()
  await button(screen, '添加提醒').click()
  await screen.getByRole('checkbox', { name: '系统消息' }).first().click()
  await button(screen, '完成').click()
  await app.expectToast('请补全会议提醒')
  await screen.getByRole('checkbox', { name: '短信' }).first().click()
  await button(screen, '开会前30分钟').click()
  await button(screen, '自定义时间').click()
  await turnToNewYear(screen.getByRole('dialog'))
  await button(screen, '完成').click()
  await app.expectToast('提醒时间不能小于当前时间')
  await button(screen, '自定义时间').click()
  await turnWheel(screen.getByRole('dialog'), 0, '2099年')
  await button(screen, '完成').click()
  await app.expectRoute('pages/medical/medical-initiate-remind')
  await button(screen, '完成').click()
  await expect(screen.getByRole('listitem')).toHaveText([
    '开会前15分钟, 短信；',
    /\d{4}-\d\d-\d\d \d\d:\d\d, 系统消息；/,
  ])

  await screen.getByRole('switch', { name: '入会密码' }).click()
  await screen.getByLabel('密码', { exact: true }).fill('１３ 579')
  await button(screen, '提交').dblclick()
  await app.expectToast('操作成功')
  await expect(card).toContainText('我发起的')
  expect(sandbox.received('/discuss-meeting/add')).toMatchObject([
    {
      model: {
        meetingPassword: '13579',
        startTime: expect.stringMatching(/-15 \d\d:\d\d$/),
        initiatorUsers: [{ userId: 'doctor', userType: 'Initiator', source: 'Hospital' }],
        attendeeUsers: [{ userId: 'member', userType: 'Attendee', source: 'Hospital' }],
      },
    },
  ])
  const id = meetingsIn(sandbox.world).at(-1)?.id ?? ''

  await app.open('/pages/message/sys?messageType=SystemPhysician', { as: 'member' })
  await screen.getByText('病例讨论邀请').first().click()
  await button(screen, '接受').click()
  await button(screen, '前往病例讨论列表').click()
  await expect(card).toHaveAttribute('aria-current', 'true')
  await app.back()
  await expect(button(screen, '加入会议')).toBeVisible()

  await app.open(detail(id))
  await expect(screen.getByRole('tab', { name: '已接受(2)' })).toBeVisible()
  await button(screen, '更多').click()
  await screen.getByRole('menuitem', { name: '编辑会议' }).click()
  await expect(screen.getByRole('listitem').first()).toHaveText('开会前15分钟, 短信；')
  // The editor closes without a question if nothing was changed.
  await app.back()
  await pickFromMenu(screen, '更多', '编辑会议')
  await screen.getByLabel('会议备注').fill('请带上头颅MRI')
  await screen.getByRole('switch', { name: '入会密码' }).click()
  await button(screen, '提交').click()
  await expect(screen.getByText('会议备注：请带上头颅MRI')).toBeVisible()
  await expect(screen.getByText('入会密码')).toBeHidden()

  await button(screen, '更多').click()
  await screen.getByRole('menuitem', { name: '取消会议' }).click()
  await button(page.getByRole('dialog'), '确定').click()
  await app.expectToast('取消成功')
  await expect(screen.getByText('已取消')).toBeVisible()
  await expect(screen.getByRole('button', { name: /更多|加入会议/ })).toHaveCount(0)
})

test('failed loads never save half a meeting', async ({ app, screen, sandbox, page }) => {
  sandbox.control('failNext', { path: '/discuss-meeting/get' })
  await app.open(`/pages/medical/medical-initiate?id=${MEETING.planned}`)
  await expect(button(screen, '重新加载')).toBeVisible()
  await expect(button(screen, '提交')).toBeDisabled()

  await page.clock.setSystemTime(new Date(2099, 0, 5, 10))
  sandbox.control('failNext', { path: '/physician/getFrontPhysicianUser', message: '服务繁忙' })
  await app.open('/pages/medical/medical-initiate')
  await app.expectToast('服务繁忙')
  await screen.getByLabel('会议主题').fill('阅片')
  await button(screen, '提交').click()
  await app.expectToast('操作成功')
  expect(sandbox.received('/discuss-meeting/add')).toMatchObject([
    { model: { initiatorUsers: [{ userId: 'doctor' }] } },
  ])
})

test('a running meeting only gains attendees', async ({ app, page, screen, sandbox }) => {
  await app.open(detail(MEETING.running))
  await button(screen, '编辑').click()
  await expect(screen.getByLabel('会议主题')).toBeDisabled()
  await expect(screen.getByRole('button', { name: '开始时间' })).toBeDisabled()
  await button(screen, '添加参会人').click()
  await tickDoctor(screen, '苏婉清')
  await app.expectToast('会议已开始，无法移除参会人')
  await tickDoctor(screen, '韩立秋')
  await button(screen, '添加').click()
  await expect(screen.getByRole('button', { name: '移除' })).toHaveAccessibleName('移除韩立秋')
  await loseReply(page, '/discuss-meeting/update')
  await button(screen, '提交').click()
  await app.expectToast('可能已提交成功')
  await button(screen, '提交').click()
  await app.expectToast('操作成功')
  await expect(screen.getByRole('tab', { name: '未响应(2)' })).toBeVisible()
  expect(sandbox.received('/discuss-meeting/update')[0]).toMatchObject({
    model: { meetingState: 'InProgress' },
  })
})

test('a meeting that begins during an edit loses nobody, and no lost change is called saved', async ({
  app,
  screen,
  sandbox,
}) => {
  const setState = (state: string) =>
    sandbox.control('setMeetingState', { meetingId: MEETING.planned, state })
  const edit = async () => {
    await app.open(detail(MEETING.planned))
    await pickFromMenu(screen, '更多', '编辑会议')
    await screen.getByLabel('会议备注').fill('改到下午')
  }
  await edit()
  await button(screen, '移除苏婉清').click()
  setState('InProgress')
  await button(screen, '提交').click()
  await expect(screen.getByRole('tab', { name: '未响应(2)' })).toBeVisible()
  await app.expectToast(/其他修改未保存$/)

  // The meeting begins while the changes are being saved.
  setState('NotStarted')
  await edit()
  await interrupt(sandbox, '/discuss-meeting/update', () => button(screen, '提交').click())
  setState('InProgress')
  sandbox.control('release')
  await app.expectToast('其他修改未保存')
})

test('a slow load of one meeting does not change the attendees of another', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  await app.open(detail(MEETING.planned))
  await interrupt(sandbox, '/discuss-meeting/get', () => pickFromMenu(screen, '更多', '编辑会议'))
  await app.back()
  await app.visit(detail(MEETING.running))
  await button(screen, '编辑').click()
  await expect(screen.getByText('江望舒')).toBeVisible()
  sandbox.control('release')
  await button(screen, '添加参会人').click()
  await tickDoctor(screen, '韩立秋')
  await button(screen, '添加').click()
  const before = meetingsIn(sandbox.world).find(({ id }) => id === MEETING.running)?.members ?? []
  await button(screen, '提交').click()
  await expect(screen.getByRole('tab', { name: '未响应(2)' })).toBeVisible()
  const after = meetingsIn(sandbox.world).find(({ id }) => id === MEETING.running)?.members ?? []
  expect(after.slice(0, -1).map(({ userId }) => userId)).toEqual(before.map(({ userId }) => userId))

  await page.clock.setSystemTime(new Date().setHours(10))
  await app.open('/pages/medical/index')
  await button(screen, '发起会议').click()
  await screen.getByLabel('会议主题').fill('   ')
  await expect(button(screen, '提交')).toBeDisabled()
  await screen.getByLabel('会议主题').fill('阅片会')
  await interrupt(sandbox, '/discuss-meeting/add', () => button(screen, '提交').click())
  await app.back()
  await expect(page.getByText('正在保存..')).toBeVisible()
  sandbox.control('release')
  await app.expectRoute('pages/medical/index')
  await expect(screen.getByRole('article', { name: '阅片会', exact: true })).toBeVisible()
})

test('only "仍然拒绝" refuses, and then the files are locked', async ({ app, screen, sandbox }) => {
  await app.open('/pages/message/sys?messageType=SystemPhysician')
  await screen.getByText('病例讨论邀请').click()
  await button(screen, '拒绝').click()
  const question = app.page.getByRole('dialog')
  await expect(button(question, '我再想想')).toBeVisible()
  await app.back()
  await expect(question).toBeHidden()
  expect(sandbox.received('/discuss-meeting/operate')).toEqual([])

  await button(screen, '拒绝').click()
  await answer(app, '仍然拒绝')
  await screen.getByRole('tab', { name: '讨论文件' }).click()
  await expect(screen.getByText('您已拒绝参会，暂无查看权限')).toBeVisible()
  await expect(button(screen, '接受')).toBeHidden()
})

test('an invitation that was cancelled meanwhile says so when it is accepted', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(detail(MEETING.invited, 'message'))
  await expect(button(screen, '接受')).toBeVisible()
  sandbox.control('setMeetingState', { meetingId: MEETING.invited, state: 'Canceled' })
  await button(screen, '接受').click()
  await app.expectToast('会议已取消')
  await expect(button(screen, '接受')).toBeHidden()
})

test('a refusal right after a slow acceptance is what counts', async ({ app, screen, sandbox }) => {
  const path = '/discuss-meeting/operate'
  await app.open(detail(MEETING.invited, 'message'))
  await interrupt(sandbox, path, () => button(screen, '接受').click())
  await button(screen, '拒绝').click()
  await answer(app, '仍然拒绝')
  sandbox.control('release', { path })
  await screen.getByRole('tab', { name: '讨论文件' }).click()
  await expect(screen.getByText('您已拒绝参会，暂无查看权限')).toBeVisible()
})

test('the list brings a meeting into view, and goes on without gaps', async ({ app, screen, sandbox }) => {
  const cards = screen.getByRole('article')
  const located = screen.getByRole('article', { name: '（第10期）' })
  await app.open('/pages/medical/index?id=meeting-weekly-10')
  await expect(located).toBeInViewport()
  await expect(located).toHaveAttribute('aria-current', 'true')
  await cards.last().scrollIntoViewIfNeeded()
  await expect(cards).toHaveCount(33)
  expect(sandbox.received('/discuss-meeting/page').map(({ page, size }) => [page, size])).toEqual([
    [1, 10],
    [1, 30],
    [2, 20],
  ])

  await button(screen, '全部会议').click()
  await screen.getByRole('menuitem', { name: '已取消' }).click()
  await expect(cards).toHaveCount(1)
  await screen.getByRole('searchbox').fill('(没有')
  await expect(screen.getByText('暂无病例讨论')).toBeVisible()

  await app.open('/pages/medical/index')
  await cards.last().scrollIntoViewIfNeeded()
  await expect(cards).toHaveCount(33)
  await cards.last().getByRole('button').click()
  await app.expectRoute('pages/medical/medical-detail')
  await app.back()
  // The list loads as many rows as it showed before, so that it stays in place.
  const asked = () => sandbox.received('/discuss-meeting/page').at(-1)
  await expect.poll(asked).toMatchObject({ page: 1, size: 40 })

  await app.open('/pages/medical/index', { as: 'teamless' })
  await expect(button(screen, 'Help')).toBeVisible()
  await expect(screen.getByRole('searchbox')).toBeHidden()
})

test('the poster is shared, and its letter accepts the invitation', async ({ app, screen, sandbox }) => {
  await app.provide('share', () => ({ toWeChat: async () => {} }))
  await app.open('/pages/medical/index')
  await button(screen, '分享').first().click()
  await button(screen, '朋友圈').click()
  await expect
    .poll(() => app.provided('share.toWeChat'))
    .toMatchObject([['WXSceneTimeline', { type: 'picture' }]])
  await app.back()
  await expect(screen.getByAltText('会议海报')).toBeHidden()

  await app.open(`/pages/invitation/index?id=${MEETING.invited}`)
  await button(screen, '接受会议').click()
  await expect(screen.locator('iframe')).toHaveAttribute('src', /\/landing\?isSetup=true$/)
  expect(sandbox.received('/discuss-meeting/operate')).toEqual([{ id: MEETING.invited, type: 'Agree' }])
})

test('a file of the meeting is previewed, and another deleted', async ({ app, screen, page, sandbox }) => {
  await app.open(detail(MEETING.planned, 'caseFile'))
  await screen.getByRole('button', { name: '肺腺癌病例摘要' }).click()
  await expect(screen.frameLocator('iframe').getByText('奥希替尼 80mg')).toBeVisible()
  // The browser lists the address after a sign-out, too.
  await expect(page).toHaveURL(/officeWeb$/)
  await expect(screen.getByText('加载中,请稍后...')).toBeHidden()
  await button(screen, '旋转').click()
  await expect
    .poll(async () => await screen.locator('iframe').evaluate((frame) => frame.clientWidth))
    .toBeGreaterThan(700)
  await button(screen, '返回').click()

  await screen.getByRole('button', { name: '血常规趋势' }).evaluate((row) => {
    for (const [type, clientX] of [
      ['touchstart', 300],
      ['touchmove', 150],
      ['touchend', 150],
    ] as const) {
      const touches = [new Touch({ identifier: 1, target: row, clientX, clientY: 0 })]
      row.dispatchEvent(new TouchEvent(type, { touches, bubbles: true }))
    }
  })
  await button(screen.locator('.van-swipe-cell', { hasText: '血常规趋势' }), '删除').click()
  await button(page.getByRole('dialog'), '确认').click()
  await expect(screen.getByText('血常规趋势')).toBeHidden()
  expect(meetingFilesIn(sandbox.world).map(({ id }) => id)).not.toContain('meeting-file-failed')
})
