// Tries the app in the engine of iPhones. See e2e/README.md.
import type { IncomingMessage } from 'node:http'
import { setTimeout as pause } from 'node:timers/promises'
import { withQuery } from '@/runtime/address'
import { ACCOUNTS, SIGN_IN_CODE } from '../../sandbox/seed/accounts'
import { listen, startSandbox, type Sandbox } from '../../sandbox/server'
import { buildForTests } from '../../scripts/build'
import { routesWithPage, sampleOf } from '../support/samples'
import { signInStorage } from '../support/storage'
import { eventually, openWebKit } from './driver'

const appDir = await buildForTests({ VITE_ANALYTICS_URL: '/analytics', VITE_DEVELOPER_SCREENS: 'true' })
const server = await listen()
const browser = await openWebKit()

/** What the app has reported of errors that nothing caught. */
const errors: string[] = []

async function noteErrors(request: IncomingMessage) {
  if (request.url !== '/analytics') return
  const { name, record } = JSON.parse(Buffer.concat(await request.toArray()).toString())
  if (name === 'globalError') errors.push(JSON.stringify(record))
}

async function attempt(name: string, act: (sandbox: Sandbox) => Promise<void>) {
  const sandbox = await startSandbox({ server, appDir })
  server.on('request', (request) => void noteErrors(request))
  await act(sandbox).catch((error) => errors.push(String(error)))
  await sandbox.close()
  if (errors.length) process.exitCode = 1
  console.log(errors.length ? '✘' : '✓', name, ...errors.splice(0))
}

await attempt(
  'signs in, reads a record, writes in the chat, and records and plays a voice message',
  async (sandbox) => {
    await browser.go(sandbox.url)
    await browser.type('请输入手机号', ACCOUNTS.doctor.phoneNo)
    await browser.type('请输入验证码', SIGN_IN_CODE)
    await browser.tap('同意用户服务协议和隐私政策')
    await browser.tap('登 录')
    await browser.tap('跳过')

    await browser.tap('患者')
    await browser.type('搜索关键词', '林半夏')
    await browser.see('共1名患者')
    await browser.tap('林半夏')
    await browser.tap('疗效评价')
    await browser.see('部分缓解(PR)')

    await browser.tap('联系患者')
    await browser.tap('知道啦')
    await browser.type('消息内容', '您好，今天感觉怎么样？')
    await browser.tap('发送')
    await browser.see('您好，今天感觉怎么样？')

    await browser.tap('切换到语音')
    await browser.hold('按住后说话', 3)
    await browser.tap('播放语音')
    await browser.see('停止语音')
    await browser.see('播放语音')
  },
)

for (const route of routesWithPage) {
  await attempt(route, async (sandbox) => {
    // The browser would leave the app for an address that only a phone knows.
    sandbox.control('setJumpLink', { link: '' })
    const { query = {}, as = 'doctor', storage, handOver } = sampleOf(route, sandbox.world)
    const stored = { ...(as && signInStorage(sandbox, as)), ...storage, ...handOver }
    await browser.go(`${sandbox.url}/view/mini-program.html`)
    await browser.run((entries) => {
      localStorage.clear()
      sessionStorage.clear()
      for (const [key, value] of entries) localStorage.setItem(key, JSON.stringify(value))
    }, Object.entries(stored))
    await browser.go(`${sandbox.url}/#${withQuery(`/${route}`, query)}`)
    await eventually(() => browser.run(() => document.querySelector('[data-top] *')!.clientWidth))
    await pause(500)
  })
}

await browser.close()
server.close().closeAllConnections()
