import type { Locator } from '@playwright/test'
import { ACCOUNTS } from '../sandbox/seed/accounts'
import { messagesOf } from '../sandbox/seed/messages'
import { PATIENT } from '../sandbox/seed/patients'
import { roomId } from '../sandbox/seed/rooms'
import { TEAM } from '../sandbox/seed/teams'
import type { Sandbox } from '../sandbox/server'
import { answer, button } from './support/buttons'
import { fromMenu, fromPlus, openChat } from './support/chat'
import { chooseFiles } from './support/files'
import { expect, test } from './support/journey'
import { signIn } from './support/signIn'

const SEND = '/im-message/send'
const CHAT = `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`
const boxOf = (screen: Locator) => screen.getByLabel('消息内容')
const stored = (sandbox: Sandbox) => messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung))
const lastTexts = (sandbox: Sandbox, count: number) =>
  stored(sandbox)
    .slice(-count)
    .map(({ content }) => content)

test('on a slow line each answer stands under its own question', async ({ app, screen, sandbox }) => {
  const log = await openChat(app, sandbox)
  const questions = ['二甲双胍可以继续吃吗？', '利伐沙班可以继续吃吗？']
  for (const text of questions) sandbox.control('patientWrites', { text })
  sandbox.control('holdNext', { path: SEND })
  await boxOf(screen).fill('我看一下。')
  await button(screen, '发送').click()
  for (const [index, text] of ['可以，照常吃。', '先停掉。'].entries()) {
    await fromMenu(app, log.getByText(questions[index] ?? '', { exact: true }), '引用')
    await boxOf(screen).fill(text)
    await button(screen, '发送').click()
    await expect(screen.getByRole('group', { name: '引用的消息' })).toBeHidden()
  }
  await expect(log.getByText('发送中')).toHaveCount(3)
  sandbox.control('release')
  await expect(log.getByText('发送中')).toHaveCount(0)
  expect(
    stored(sandbox)
      .slice(-3)
      .map(({ content, msgExtData }) => [content, msgExtData?.content]),
  ).toEqual([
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
  await expect(log.getByText('未送达')).toBeVisible()
  await page.reload()
  await expect(log.getByText(note)).toBeVisible()
  expect(sandbox.received(SEND)).toEqual([])
  await page.unroute('**/team/user/list')
  await expect
    .poll(() => sandbox.received(SEND), { timeout: 15_000 })
    .toMatchObject([{ msgType: 'Transfer', content: note, receiveUserId: [expect.any(String)] }])
})

test('what was sent offline arrives once and in order, also when the chat is closed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { patient: PATIENT.bowel })
  await app.visit(CHAT)
  await expect(screen).toContainText('林半夏')
  // Its pages must have come before the line goes.
  await button(screen, '快捷回复').click()
  await expect(screen.getByText('收到，报告我看过了')).toBeVisible()
  await page.context().setOffline(true)
  await screen.getByText('收到，报告我看过了').click()
  await button(screen.getByRole('dialog'), '确定').click()
  for (const text of ['先停药。', '多喝水。', '周一复查。']) {
    await boxOf(screen).fill(text)
    await page.keyboard.press('Enter')
  }
  await chooseFiles(page, () => fromPlus(app, '图片'))
  await expect(log.getByText('未送达')).toHaveCount(5)
  await app.back()
  await expect(screen).toContainText('杜远志')
  await page.context().setOffline(false)
  await expect
    .poll(() => lastTexts(sandbox, 5))
    .toEqual([
      expect.stringContaining('收到，报告我看过了'),
      '先停药。',
      '多喝水。',
      '周一复查。',
      expect.stringMatching(/^http/),
    ])
})
