import type { Locator } from '@playwright/test'
import { reportSheet } from '../../sandbox/seed/pictures'
import { button } from '../support/buttons'
import { expect, test } from '../support/journey'

const CHAT = '/pages/user/aiChat/index'
const answers = (screen: Locator) => screen.getByRole('article', { name: '回答' })

async function ask(screen: Locator, question: string) {
  await screen.getByLabel('研究问题').fill(question)
  await button(screen, '发送').click()
}

test('an answer grows and is stopped; the next is liked; the session is reopened and deleted @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  sandbox.control('scriptAnswers', { answer: '**方向：**皮疹与疗效。\n\n'.repeat(500), pause: 20 })
  await app.open(CHAT)
  await screen.getByRole('switch', { name: '基于数据思考' }).click()
  await ask(screen, '<b>有什么选题</b>')
  const [first, second] = [answers(screen).first(), answers(screen).nth(1)]
  await expect(first.getByText('不足 30 例')).toHaveCSS('color', 'rgb(250, 53, 52)')
  await expect(first).toContainText(/数据详情.*深度思考.*方向：皮疹/s)
  await expect(screen.getByText('<b>有什么选题</b>')).toBeVisible()
  await expect(button(screen, '历史对话')).toBeHidden()
  await button(screen, '停止').click()

  sandbox.control('scriptAnswers', { pause: 10 })
  await ask(screen, '再具体一些')
  await expect(screen.getByLabel('研究问题')).toHaveValue('')
  await screen.getByLabel('研究问题').fill('下一个问题')
  await expect(second.getByText('示例回答')).toBeInViewport()
  await expect(button(screen, '发送')).toBeVisible()
  await expect(screen.getByLabel('研究问题')).toHaveValue('下一个问题')
  expect(sandbox.received('/api/llm/chatMsg/createSession')).toHaveLength(1)

  await button(second, '有帮助').click()
  await app.expectToast('操作成功')
  sandbox.control('failNext', { path: '/api/llm/researchMessage/giveLike' })
  await button(second, '没帮助').click()
  await app.expectToast('服务繁忙')
  await expect(button(second, '有帮助')).toHaveAttribute('aria-pressed', 'true')
  await button(second, '复制').click()
  await app.expectToast('复制成功')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^可以考虑的研究方向\n[^<*]+$/)

  await button(screen, '新对话').click()
  await expect(answers(screen)).toHaveCount(0)
  await button(screen, '历史对话').click()
  await button(screen, '<b>有什么选题</b>').click()
  await expect(button(second, '有帮助')).toHaveAttribute('aria-pressed', 'true')
  await button(screen, '历史对话').click()
  await button(screen, '删除 <b>有什么选题</b>').click()
  await page.getByRole('button', { name: '确定' }).click()
  await app.expectToast('删除成功')
  await expect(screen.getByRole('log')).toHaveText('')
})

test('a stopped stream that runs on stays in its own answer', async ({ app, screen, sandbox }) => {
  sandbox.control('scriptAnswers', { answer: `${'旧'.repeat(300)}完`, pause: 20 })
  sandbox.control('answerNext', { path: '/api/llm/chatMsg/stopChat', json: '{"success":true}' })
  await app.open(CHAT)
  await ask(screen, '第一问')
  await expect(answers(screen)).toContainText('深度思考')
  await button(screen, '停止').click()
  sandbox.control('holdNext', { path: '/api/llm/chatMsg/baseChat' })
  await ask(screen, '第二问')

  await expect(answers(screen).first()).toContainText('旧完')
  await expect(answers(screen).last()).toHaveText('')
  await expect(button(screen, '停止')).toBeVisible()
})

test('script in an answer runs nothing', async ({ app, screen, sandbox }) => {
  const attack = "throw new Error('ran')"
  const answer = `<img src="/none.png" onerror="${attack}">\n\n<script>${attack}</script>\n\n<a href="javascript:${attack}">陷阱</a>\n\n完`
  sandbox.control('scriptAnswers', { answer, pause: 5 })
  await app.open(CHAT)
  await ask(screen, '试一试')
  await expect(screen.getByText('完', { exact: true })).toBeVisible()
  await screen.getByText('陷阱').click()
  await expect(screen.locator('script, [onerror], [href^=javascript]')).toHaveCount(0)
})

test('an answer keeps “<” and “>”, and says so if it broke off', async ({ app, page, screen }) => {
  const events = [
    { type: 'think', title: '深度思考', content: '先看ALT<ULN的人' },
    { type: 'text', content: '**入组：**ALT<ULN and AST>ULN，<b>P<a and b></b>，<ECOG>为0' },
  ]
  const body = events.map((event) => `data: ${JSON.stringify(event)}\n\n`).join('')
  await page.route('**/chatMsg/baseChat', (route) =>
    route.fulfill({ contentType: 'text/event-stream', body }),
  )
  await app.open(CHAT)
  await ask(screen, '入组标准')
  await expect(answers(screen)).toContainText('先看ALT<ULN的人')
  await expect(answers(screen)).toContainText('入组：ALT<ULN and AST>ULN，P<a and b>，<ECOG>为0')
  await expect(answers(screen)).toContainText('回答中断，内容不完整')
  await expect(screen.getByLabel('研究问题')).toHaveValue('入组标准')
})

test('an answer shows pictures of our own hosts, and asks no other host for anything', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const own = reportSheet(sandbox.world, '生存曲线', ['示例'])
  const leak = `${sandbox.url.replace('127.0.0.1', 'localhost')}/?patient=lin`
  const answer = `![曲线](${own}) ![泄漏](${leak}) <img srcset="${own} 1x, ${leak} 2x"><video poster="${leak}"></video>
<table background="${leak}"><tr><td style="background: u\\72l(${leak})">完</td></tr></table>`
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  sandbox.control('scriptAnswers', { answer, pause: 5 })
  await app.open(CHAT)
  await ask(screen, '画一张图')
  await expect(screen.getByText('完', { exact: true })).toBeVisible()
  await expect.poll(() => asked).toContain(own)
  expect(asked.filter((address) => address.includes('localhost'))).toEqual([])
})

test('after a failure, the question is still in the field and can be sent again', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(CHAT)
  sandbox.control('failNext', { path: '/api/llm/researchMessage/historyMessage' })
  await button(screen, '历史对话').click()
  await button(screen, '回顾性研究的样本量估算').click()
  await app.expectToast('服务繁忙')

  sandbox.control('failNext', { path: '/api/llm/chatMsg/baseChat' })
  await ask(screen, '新的问题')
  await app.expectToast('网络不稳定')
  await expect(screen.getByRole('article', { name: '提问' })).toBeHidden()
  await expect(button(screen, '发送')).toBeVisible()
  await expect(screen.getByLabel('研究问题')).toHaveValue('新的问题')
  await button(screen, '新对话').click()
  await expect(screen.getByLabel('研究问题')).toHaveValue('新的问题')
  expect(sandbox.received('/api/llm/chatMsg/createSession')).toHaveLength(1)
})

test('an answer that failed says so when its session is opened again', async ({ app, screen, sandbox }) => {
  const list = [
    { id: 'answer', role: 'assistant', errorMsg: '服务繁忙，回答未生成' },
    { id: 'question', role: 'user', content: '样本量怎么估算' },
  ]
  sandbox.control('answerNext', {
    path: '/api/llm/researchMessage/historyMessage',
    json: JSON.stringify({ success: true, list }),
  })
  await app.open(CHAT)
  await button(screen, '历史对话').click()
  await button(screen, '回顾性研究的样本量估算').click()
  await expect(answers(screen).last()).toContainText('服务繁忙，回答未生成')
})
