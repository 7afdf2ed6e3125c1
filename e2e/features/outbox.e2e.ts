import type { Locator } from '@playwright/test'
import { MPEGDecoder } from 'mpg123-decoder'
import { fileAt } from '../../sandbox/engine/files'
import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { answer, button } from '../support/buttons'
import { pickFromMessageMenu, pickFromPlusMenu, openChat, speak } from '../support/chat'
import { chooseFiles, heldFiles, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { signIn } from '../support/signIn'

const SEND = '/im-message/send'
const QUOTE = '/im-message/reference/'
const UPLOAD = '/media/file/upload/auth/get'
const CHAT = `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`

const boxOf = (screen: Locator) => screen.getByLabel('消息内容')
const quoteOf = (screen: Locator) => screen.getByRole('group', { name: '引用的消息' })
const lastStored = (sandbox: Sandbox, count: number) =>
  messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung)).slice(-count)
const lastTexts = (sandbox: Sandbox, count: number) =>
  lastStored(sandbox, count).map(({ content }) => content)

async function write(screen: Locator, text: string) {
  await boxOf(screen).fill(text)
  await button(screen, '发送').click()
  await expect(boxOf(screen)).toHaveValue('')
}

test('on a slow network each answer quotes its own question', async ({ app, screen, sandbox }) => {
  const log = await openChat(app, sandbox)
  const questions = ['二甲双胍可以继续吃吗？', '利伐沙班可以继续吃吗？'] as const
  for (const text of questions) sandbox.control('patientWrites', { text })
  await boxOf(screen).fill('我看一下。')
  await interrupt(sandbox, SEND, () => button(screen, '发送').dblclick())
  await expect(screen.getByRole('group', { name: '更多功能' })).toBeHidden()
  for (const [question, text] of [
    [questions[0], '可以，照常吃。'],
    [questions[1], '先停掉。'],
  ] as const) {
    await pickFromMessageMenu(app, log.getByText(question, { exact: true }), '引用')
    await write(screen, text)
    await expect(quoteOf(screen)).toBeHidden()
  }
  await expect(log.getByText('发送中')).toHaveCount(3)
  sandbox.control('release')
  await expect(log.getByText('发送中')).toHaveCount(0)
  expect(lastStored(sandbox, 3).map(({ content, msgExtData }) => [content, msgExtData?.content])).toEqual([
    ['我看一下。', undefined],
    ['可以，照常吃。', `林半夏：${questions[0]}`],
    ['先停掉。', `林半夏：${questions[1]}`],
  ])
})

test('a note to a colleague waits for the member list, and never goes out as a text', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const note = '@苏婉清 家属要求别告诉患者是复发。'
  await page.route('**/team/user/list', (route) => route.abort())
  const log = await openChat(app, sandbox, {
    storage: { [`im-${PATIENT.lung}-${TEAM.main}` as const]: note },
  })
  await button(screen, '发送').click()
  await app.expectToast('给同事的消息（林半夏）未送达')
  await expect(log.getByText('未送达')).toBeVisible()
  await page.reload()
  await expect(log.getByText(note)).toBeVisible()
  await expect(log.getByText('未送达')).toBeVisible()
  expect(sandbox.received(SEND)).toEqual([])
  await page.unroute('**/team/user/list')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect(log.getByText(/发送中|送达/)).toBeHidden()
  expect(sandbox.received(SEND)).toMatchObject([
    { msgType: 'Transfer', content: note, receiveUserId: [expect.any(String)] },
  ])
})

test('a note whose "@" turns out to name nobody waits, and asks before it goes to the patient', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.route('**/team/user/list', (route) => route.abort())
  const log = await openChat(app, sandbox)
  await write(screen, '@苏医生 先别告诉她')
  await expect(log.getByText('未送达')).toBeVisible()
  await page.unroute('**/team/user/list')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await app.expectToast('“@”后面不是团队成员，请确认后重发')
  await button(log, '重发').click()
  await answer(app, '返回修改')
  expect(sandbox.received(SEND)).toEqual([])
  await button(log, '重发').click()
  await answer(app, '发给患者')
  await expect.poll(() => sandbox.received(SEND)).toMatchObject([{ msgType: 'Text' }])
})

test('what was sent offline arrives once and in order, also when the chat is closed @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { patient: PATIENT.bowel })
  await app.visit(CHAT)
  await expect(screen).toContainText('林半夏')
  // The page of quick replies must have loaded before the phone goes offline.
  await button(screen, '快捷回复').click()
  await screen.getByText('收到，报告我看过了').click()
  await page.context().setOffline(true)
  await button(screen.getByRole('dialog'), '确定').click()
  for (const text of ['先停药。', '多喝水。', '周一复查。']) await write(screen, text)
  await chooseFiles(page, () => pickFromPlusMenu(app, '图片'))
  await expect(log.getByText('未送达')).toHaveCount(5)
  // The first step back only closes the panel of the plus button.
  await app.back()
  await expect(button(screen, '患教资料')).toBeHidden()
  await app.back()
  await expect(screen).toContainText('杜远志')
  await page.context().setOffline(false)
  await expect
    .poll(() => lastTexts(sandbox, 5))
    .toEqual([
      expect.stringContaining('收到，报告我看过了'),
      ...['先停药。', '多喝水。', '周一复查。'],
      expect.stringMatching(/^http/),
    ])
})

test('a failed answer to a withdrawn question is changed, and goes out without the quote', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('patientWrites', { text: '可以吃海鲜吗' })
  await pickFromMessageMenu(app, log.getByText('可以吃海鲜吗'), '引用')
  sandbox.control('failNext', { path: QUOTE, message: '记录不存在' })
  await write(screen, '少量可以。')
  await app.expectToast('记录不存在')
  await write(screen, '别喝酒。')
  await expect(log.getByText('发送中')).toHaveCount(0)
  expect(lastTexts(sandbox, 1)).toEqual(['别喝酒。'])

  sandbox.control('patientWithdraws', {})
  await boxOf(screen).fill('先留着')
  await button(log, '修改').click()
  await answer(app, '替换')
  await expect(boxOf(screen)).toHaveValue('少量可以。')
  await expect(quoteOf(screen)).toHaveText('引用的消息已经被撤回')
  await button(screen, '发送').click()
  await answer(app, '发给患者')
  await expect.poll(() => lastTexts(sandbox, 1)).toEqual(['少量可以。'])
  await expect(log.getByText('未送达')).toBeHidden()
})

test('without a line a text goes by itself for a minute, and then waits for a tap', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  await page.context().setOffline(true)
  for (const text of ['可以继续吃', '饭后吃']) await write(screen, text)
  await app.expectToast('给林半夏的消息未送达 1分钟内恢复网络会自动发送')
  await expect(log.getByText('1分钟内恢复网络会自动发送')).toHaveCount(2)
  await page.clock.fastForward('02:00')
  await app.expectToast('给林半夏的消息未送达 请确认后重发')
  await page.context().setOffline(false)
  await write(screen, '化疗药不能停')
  await expect.poll(() => lastTexts(sandbox, 1)).toEqual(['化疗药不能停'])
  await page.reload()
  for (const text of ['可以继续吃', '饭后吃']) {
    await button(log, '重发').first().click()
    await expect.poll(() => lastTexts(sandbox, 1)).toEqual([text])
  }
  await expect(log.getByText('未送达')).toBeHidden()
})

test('an unsent text shows before the messages have loaded, and is sent again only under them', async ({
  app,
  screen,
  sandbox,
}) => {
  const log = screen.getByRole('log')
  await app.open('/pages/home', { storage: { 'search_im_step1-guide': 'true' } })
  sandbox.control('holdNext', { path: '/im-message/list' })
  sandbox.control('failNext', { path: SEND })
  await app.visit(CHAT)
  // The text is longer than the screen.
  const text = '停药五天。'.repeat(60)
  await boxOf(screen).fill(text)
  await button(screen, '发送').click()
  await answer(app, '发给患者')
  await expect(button(log, '修改')).toBeInViewport()
  await expect(button(log, '重发')).toBeHidden()
  sandbox.control('release')
  await button(log, '重发').click()
  await expect.poll(() => lastTexts(sandbox, 1)).toEqual([text])
})

test('a scale sent offline from the list of scales is sent once when the network is back', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  await pickFromPlusMenu(app, '发量表')
  await screen.getByRole('checkbox', { name: '皮疹' }).check()
  await page.context().setOffline(true)
  await button(screen, '确认发送').click()
  await app.expectToast('1分钟内恢复网络会自动发送')
  await page.context().setOffline(false)
  await expect
    .poll(() => lastStored(sandbox, 1))
    .toMatchObject([{ msgType: 'Scale', content: expect.stringContaining('皮疹') }])
  expect(sandbox.received(SEND)).toHaveLength(1)
})

test('an unsent message waits while the one before it is being changed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await page.context().setOffline(true)
  for (const text of ['先停药五天', '然后减半量继续']) await write(screen, text)
  // While the app tries to send the first message again, only the second one has its buttons.
  await expect(button(log, '修改')).toHaveCount(2)
  await button(log, '修改').first().click()
  await expect(log.getByText('前一条未发出，请确认后重发')).toBeVisible()
  await write(screen, '先停药七天')
  await button(log, '重发').first().click()
  await expect(log.getByText('前一条未发出')).toBeHidden()
  await page.context().setOffline(false)
  await expect.poll(() => lastTexts(sandbox, 2)).toEqual(['先停药七天', '然后减半量继续'])
})

test('a message that is hours old is sent again only after a tap', async ({ app, page, screen, sandbox }) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  sandbox.control('dropNext', { path: SEND, times: 2 })
  await write(screen, '今晚不要吃药')
  await app.expectToast('恢复网络后自动核实')
  await page.clock.fastForward('09:00:00')
  await app.expectToast('请确认后重发')
  expect(sandbox.received(SEND)).toHaveLength(2)
  await button(log, '重发').click()
  await expect(log.getByText(/发送中|送达/)).toBeHidden()
  expect(new Set(sandbox.received(SEND).map(({ messageCode }) => messageCode)).size).toBe(1)
  expect(lastTexts(sandbox, 1)).toEqual(['今晚不要吃药'])
})

test('messages go out in the order of the taps, though the patient writes meanwhile', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const lines = ['止泻药饭前吃两粒', '腹泻超过四次马上来急诊', '其他药照常吃'] as const
  await interrupt(sandbox, SEND, () => write(screen, lines[0]))
  for (const line of lines.slice(1)) await write(screen, line)
  await chooseFiles(page, () => pickFromPlusMenu(app, '图片'), Array(2).fill(await photo(page)))
  await write(screen, '明天来复诊')
  sandbox.control('patientWrites', { text: '记下了' })
  await expect(log.getByText('记下了')).toBeVisible()

  // A message that has not been sent yet can still be changed.
  await button(log, '修改').last().click()
  await expect(boxOf(screen)).toHaveValue('明天来复诊')
  sandbox.control('release')
  await expect(log.getByText(/发送中|送达/)).toHaveCount(0)
  await write(screen, '周一来复诊')
  const picture = expect.stringMatching(/^http/)
  await expect.poll(() => lastTexts(sandbox, 7)).toEqual(['记下了', ...lines, picture, picture, '周一来复诊'])
})

test('a recording that the phone slept over waits', async ({ app, page, screen, sandbox }) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  await button(screen, '切换到语音').click()
  await interrupt(sandbox, UPLOAD, () => speak(app))
  sandbox.control('patientWrites', { text: '那我先停药' })
  await page.clock.fastForward('02:00')
  sandbox.control('release')
  await expect(log.getByText('请确认后重发')).toBeVisible()
  expect(lastTexts(sandbox, 1)).toEqual(['那我先停药'])
})

test('once the patient has died, what waits can no longer be sent', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  await page.context().setOffline(true)
  await write(screen, '卡培他滨照常吃')
  requireRow(patientsIn(sandbox.world), PATIENT.lung).isDeath = true
  await page.clock.fastForward('02:00')
  await page.context().setOffline(false)
  await page.clock.fastForward('00:30')
  await expect(screen.getByText('患者已去世，不能发送消息')).toBeVisible()
  await expect(log.getByText('未送达')).toBeVisible()
  await expect(button(log, '重发')).toBeHidden()
})

for (const [name, action] of [
  ['text', '修改'],
  ['picture', '删除'],
] as const) {
  test(`a ${name} that arrived without an answer is not taken back by ${action}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const log = await openChat(app, sandbox)
    const isSent = () => sandbox.received(SEND).length > 0
    await page.route(`**${SEND}`, (route) => route.fetch().then(() => route.abort()))
    await page.route(/getWebSocketUrl|im-message\/list/, (route) =>
      isSent() || route.request().url().includes('Socket') ? route.abort() : route.continue(),
    )
    sandbox.control('dropSocket', {})
    if (name === 'text') await write(screen, '加到5片')
    else await chooseFiles(page, () => pickFromPlusMenu(app, '图片'))
    await expect(log.getByText('可能已送达')).toBeVisible()
    const takeBack = async () => {
      await button(log, action).click()
      if (action === '删除') await answer(app, '确定')
    }
    await takeBack()
    await app.expectToast('还不知道这条消息是否已送达')
    await page.unroute(/getWebSocketUrl|im-message\/list/)
    await takeBack()
    await app.expectToast('这条消息已经发出')
    await expect(log.getByText(/可能已送达|未送达/)).toBeHidden()
    await expect(log.getByRole('article').last()).toContainText('未读')
    await expect(boxOf(screen)).toHaveValue('')
    expect(lastStored(sandbox, 1)).toMatchObject([{ senderUserId: 'doctor' }])
  })
}

test('drafts and unsent messages show only in their own chat and to their own doctor', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('failNext', { path: SEND })
  await write(screen, '明天来复查')
  await expect(log.getByText('未送达')).toBeVisible()
  await boxOf(screen).fill('记得空腹')

  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.bowel}`)
  await expect(screen).toContainText('杜远志')
  await expect(boxOf(screen)).toHaveValue('')
  await expect(log.getByText('未送达')).toBeHidden()
  await app.visit('/pages/user/setting/index')
  await button(screen, '清除缓存').click()
  await answer(app, '立即清除')
  await app.expectRoute('pages/home')

  sandbox.control('endSignIn')
  await page.reload()
  await app.expectRoute('pages/login')
  await signIn(app)
  await app.expectRoute('pages/home')
  await app.visit(CHAT)
  await expect(log.getByText('明天来复查')).toBeVisible()
  await expect(boxOf(screen)).toHaveValue('记得空腹')

  sandbox.control('endSignIn')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await app.expectRoute('pages/login')
  await signIn(app, ACCOUNTS.member.phoneNo)
  await answer(app, '确定')
  await app.expectRoute('pages/home')
  await app.visit(CHAT)
  await expect(log.getByRole('article').last()).toBeVisible()
  await expect(log.getByText('明天来复查')).toBeHidden()
  expect(await app.stored(`im-${PATIENT.lung}-${TEAM.main}`)).toBeUndefined()
  expect(lastTexts(sandbox, 1)).not.toEqual(['明天来复查'])

  await app.visit('/pages/user/setting/index')
  await button(screen, '退出登录').click()
  await expect(page.getByRole('dialog')).not.toContainText('聊天消息')
  await answer(app, '确定')
  await signIn(app)
  await app.expectRoute('pages/home')
  await app.visit(CHAT)
  await expect(log.getByText('明天来复查')).toBeVisible()
})

test('a sign-out says what is not sent, and takes it from the phone', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  sandbox.control('failNext', { path: UPLOAD, times: 9 })
  await chooseFiles(page, () => pickFromPlusMenu(app, '图片'))
  await expect(log.getByText('未送达')).toBeVisible()
  await button(log, '图片').last().click()
  await expect(screen.getByRole('dialog', { name: '图片预览' }).getByRole('img').first()).toBeVisible()
  expect(await heldFiles(page)).toHaveLength(1)

  await app.visit('/pages/user/setting/index')
  await button(screen, '退出登录').click()
  await expect(page.getByRole('dialog')).toContainText('有1条聊天消息还未确认送达')
  await answer(app, '确定')
  await app.expectRoute('pages/login')
  await expect.poll(() => heldFiles(page)).toEqual([])
})

test('with the socket down and every reply lost, both sides are listed once and in order', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await page.route(`**${SEND}`, (route) => route.fetch().then(() => route.abort()))
  sandbox.control('dropSocket', {})
  sandbox.control('patientWrites', { text: '第一句' })
  await write(screen, '第二句')
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(1)
  sandbox.control('patientWrites', { text: '第三句' })
  await expect(log.getByText(/^第.句$/)).toHaveText(['第一句', '第二句', '第三句'])
  await expect(log.getByText(/发送中|送达/)).toBeHidden()
  expect(lastTexts(sandbox, 3)).toEqual(['第一句', '第二句', '第三句'])
})

for (const arrived of [true, false]) {
  test(`an answer with a quote that ${arrived ? 'arrived without a reply' : 'was lost'} is there once after a restart`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const log = await openChat(app, sandbox)
    await pickFromMessageMenu(app, log.getByText('一天三次'), '引用')
    await page.route(`**${QUOTE}`, async (route) => {
      if (arrived) await route.fetch()
      await route.abort()
    })
    await page.route('**/im/message/getWebSocketUrl', (route) => route.abort())
    await page.route('**/im-message/list', (route) => route.abort())
    sandbox.control('dropSocket', {})
    await write(screen, '先观察一天')
    await expect(log.getByText('可能已送达')).toBeVisible()
    await page.unrouteAll()
    await page.reload()
    await expect(log.getByText('先观察一天')).toHaveCount(1)
    await expect(log.getByText(/发送中|送达/)).toBeHidden()
    expect(sandbox.received(QUOTE)).toHaveLength(1)
    expect(sandbox.received(SEND)).toEqual([])
  })
}

test('a recording outlasts failures and a new start, and arrives once as an mp3 of 16 kHz', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await button(screen, '切换到语音').click()
  sandbox.control('failNext', { path: UPLOAD, times: 2 })
  await speak(app)
  await expect(log.getByText('未送达')).toBeVisible()
  sandbox.control('dropNext', { path: SEND, times: 2 })
  await button(log, '重发').click()
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(2)
  await page.reload()
  await expect.poll(() => sandbox.received(SEND)).toHaveLength(3)
  await expect(log.getByText(/发送中|送达/)).toBeHidden()
  await expect(log.getByRole('article').last()).toContainText('未读')

  const [lost, , sent] = sandbox.received(SEND)
  expect(sent).toEqual(lost)
  const decoder = new MPEGDecoder()
  await decoder.ready
  const sound = decoder.decode(new Uint8Array(fileAt(sandbox.world, sent?.content ?? '')?.bytes ?? []))
  decoder.free()
  expect(sound).toMatchObject({ sampleRate: 16_000, errors: [] })
  expect(sound.samplesDecoded / 16_000).toBeGreaterThan((sent?.msgExtData?.voiceTime ?? 9) - 0.3)
  expect(sound.channelData[0]?.some((sample) => Math.abs(sample) > 0.01)).toBe(true)
})

for (const end of ['the system', 'the back key'] as const) {
  test(`a recording that ${end} ends is offered, not sent`, async ({ app, screen, sandbox }) => {
    const log = await openChat(app, sandbox)
    await button(screen, '切换到语音').click()
    const hold = screen.getByRole('button', { name: '按住后说话' })
    await hold.dispatchEvent('pointerdown', { pointerId: 1 })
    await expect(screen.getByRole('timer').getByText(/^[1-9]"/)).toBeVisible()
    if (end === 'the back key') await app.back()
    else
      await button(screen, '松开结束语音').dispatchEvent('pointercancel', {
        pointerId: 1,
      })
    await app.expectToast('录音被打断')
    expect(sandbox.received(SEND)).toEqual([])
    await button(log, '重发').click()
    await expect.poll(() => sandbox.received(SEND)).toMatchObject([{ msgType: 'Voice' }])
  })
}
